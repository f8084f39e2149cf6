import { TestBed } from '@angular/core/testing';

import { AppInfo } from '../../platform/app-info';
import { Platform } from '../../platform/platform';
import { DeviceDetailsService } from './device-details.service';

const lowerCaseUuid = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

describe('DeviceDetailsService', () => {
  beforeEach(() => localStorage.clear());

  /** A launch of the app; what lies in the storage stays. */
  function launch(device?: Partial<AppInfo>): DeviceDetailsService {
    TestBed.resetTestingModule();
    if (device) {
      const platform = { isDevice: true, isAndroid: true, isIos: false, ready: () => Promise.resolve() };
      TestBed.overrideProvider(Platform, { useValue: platform });
      TestBed.overrideProvider(AppInfo, { useValue: device });
    }
    return TestBed.inject(DeviceDetailsService);
  }

  describe('device id', () => {
    it('is made at the first start in a browser and kept', async () => {
      const service = launch();
      const [id, idForAnotherCaller] = await Promise.all([service.deviceID, service.deviceID]);

      expect(id).toMatch(lowerCaseUuid);
      expect(idForAnotherCaller).toBe(id);
      expect(localStorage.getItem('DEVICE_ID')).toBe(JSON.stringify(id));
      await expect(launch().deviceID).resolves.toBe(id);
    });

    it("is the phone's own, which is not stored", async () => {
      await expect(launch({ deviceId: () => Promise.resolve('phone') }).deviceID).resolves.toBe('phone');
      expect(localStorage).toHaveLength(0);
    });

    it('is the stored one on a phone that cannot tell its own', async () => {
      const mute = { deviceId: () => Promise.reject(new Error('no such service')) };
      const id = await launch(mute).deviceID;
      expect(id).toMatch(lowerCaseUuid);
      await expect(launch(mute).deviceID).resolves.toBe(id);
    });
  });

  it.each([
    {
      userAgent:
        'Mozilla/5.0 (Linux; Android 10; SM-G973F) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/83.0.4103.106 Mobile Safari/537.36',
      os: 'Android 10; SM-G973F',
      model: 'Safari/537.36',
    },
    { userAgent: 'Browser (X11; Linux) one two', os: 'Linux', model: 'one two' },
    { userAgent: 'Browser (X11; Linux) abcdefghijklmno xyz', os: '', model: '' },
    { userAgent: 'Browser without brackets', os: '', model: '' },
  ])('reads $model on $os from the browser', async ({ userAgent, os, model }) => {
    vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(userAgent);
    onTestFinished(() => void vi.restoreAllMocks());

    const details = await launch().deviceDetails;
    expect(details).toEqual({
      os,
      model,
      appVer: expect.stringMatching(/^\d+\.\d+\.\d+ - \d{4}\/\d\d\/\d\d$/),
    });
  });
});
