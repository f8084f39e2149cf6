/*
 * Takes FontSizeService through a fresh install, a stored size, a new choice and a reset, in one
 * test whose stages build on each other.
 */
import { TestBed } from '@angular/core/testing';

import { DeviceStoreService } from '../app/state/device-store.service';
import { FontSizeService } from './font-size.service';
import { FontSize } from './model/font-size';

it('sizes the whole app as the driver has stored it, and forgets it with the preferences', async () => {
  const root = document.documentElement;
  const store = TestBed.inject(DeviceStoreService);
  const service = TestBed.inject(FontSizeService);
  // A fresh install.
  store.setDevicePreferences(null);
  await service.onReady();
  expect(root.style.fontSize).toBe('');
  // Starting without preferences must not write a default into the store.
  expect(store.devicePreferences.value).toBeNull();

  store.setDevicePreferences({ fontSize: FontSize.X_LARGE });
  await service.onReady();
  expect(root.style.fontSize).toBe('20px');

  const changes: FontSize[] = [];
  // Subscribed after X_LARGE was applied: onChange does not repeat earlier sizes, so the list
  // holds XXX_LARGE alone.
  service.onChange.subscribe((size) => changes.push(size));
  service.setFontSize(FontSize.XXX_LARGE);
  expect(root.style.fontSize).toBe('24px');
  expect(store.devicePreferences.value?.fontSize).toBe(FontSize.XXX_LARGE);
  expect(changes).toEqual([FontSize.XXX_LARGE]);

  store.setDevicePreferences(null);
  await service.onReady();
  expect(root.style.fontSize).toBe('');
  // The reset has to reach the service's own field as well as the root element.
  expect(service.currentFontSize).toBe(FontSize.NORMAL);
});
