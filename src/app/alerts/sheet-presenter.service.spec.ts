import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { ActiveJob } from '../../jobs/model/active-job';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import { ModalController } from './modal-controller';
import { SheetPresenterService } from './sheet-presenter.service';

@Component({ template: '' })
class NotesSheet {}

describe('SheetPresenterService', () => {
  let close: () => void;
  const create = vi.fn(() => {
    const closed = new Promise<void>((resolve) => (close = resolve));
    return Promise.resolve({
      present: vi.fn(() => Promise.resolve()),
      remove: vi.fn(),
      dismiss: vi.fn(),
      onWillDismiss: () => closed,
      onDidDismiss: () => closed,
    });
  });
  const open = () => TestBed.inject(SheetPresenterService).present(NotesSheet);

  beforeEach(() => {
    create.mockClear();
    TestBed.configureTestingModule({ providers: [{ provide: ModalController, useValue: { create } }] });
  });

  it('opens a sheet once, however often the driver taps, and again when it is closed', async () => {
    const [first, second] = await Promise.all([open(), open()]);
    expect(second).toBe(first);
    close();
    await Promise.resolve();
    expect(await open()).not.toBe(first);
  });

  it('lays none over an offer that has come while it was made', async () => {
    const opening = open();
    TestBed.inject(AppStateService).setIsOnFojOffer(7);
    expect((await opening).present).not.toHaveBeenCalled();
    TestBed.inject(AppStateService).setIsOnFojOffer(0);
    expect((await open()).present).toHaveBeenCalledOnce();
  });

  it('closes one while it still moves in when a street hire begins', async () => {
    TestBed.inject(AppStateService).setSession({ jwt: 'token' });
    void open();
    const sheet = await create.mock.results[0].value;
    sheet.present.mockReturnValue(new Promise(() => undefined));
    await vi.waitFor(() => expect(sheet.present).toHaveBeenCalled());
    TestBed.inject(DeviceStoreService).setActiveJob(ActiveJob.init({}));
    expect(sheet.dismiss).toHaveBeenCalled();
  });

  it('closes one whose time was over before it could open', async () => {
    const end = new Subject<void>();
    const opening = TestBed.inject(SheetPresenterService).presentUntil(end, { component: NotesSheet });
    end.next();
    expect((await opening).dismiss).toHaveBeenCalledOnce();
  });
});
