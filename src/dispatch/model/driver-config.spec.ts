/*
 * Builds a configuration message from a few settings, turns it into a `DriverConfig` and checks
 * the result, first with nothing set and then case by case. A case names just the results it is
 * about, since `toMatchObject` ignores other fields.
 */
import { WsMsg } from '../messages/ws-msg';
import { DriverConfig } from './driver-config';

function configOf(settings: object): DriverConfig {
  return DriverConfig.init(Object.assign(new WsMsg.Config(), settings));
}

describe('DriverConfig', () => {
  it('has a result for every setting that the fleet leaves out', () => {
    const { jobConfig, queueConfig, ...config } = configOf({});
    expect(jobConfig).toBeDefined();
    expect(queueConfig).toBeDefined();
    const values = { ...config, ...config.fareMeterConfig, ...config.sosButtonConfig };
    // Objects are dropped too, which is why `queues` has its own check below.
    const set = Object.entries(values).filter(
      ([, value]) => value !== undefined && value !== false && typeof value !== 'object',
    );
    // An unset number is NaN from `toNumber` and 0 from `toNumberOr0`; `toEqual` takes NaN as
    // equal to NaN.
    expect(Object.fromEntries(set)).toEqual({
      shortBreakDuration: NaN,
      shortBreakInterval: NaN,
      gpsFilterMaxSpeed: 0,
      gpsFilterMaxAltitude: 0,
      gpsFilterMaxAcc: 0,
      gpsDistCheckRecovery: 0,
      emergencyBtnQuestionTimeoutSec: 0,
    });
    expect(config.queues).toEqual([]);
  });

  // An empty list counts as on and gives `mailOptions` [], while the empty text gives undefined.
  // The text 'far' turns into NaN and then 0.
  it.each([
    [{ fareMeterIsEnabled: 'N' }, { fareMeterConfig: { fareMeterEnabled: true } }],
    [{ hasSimpleTaximeter: true }, { hasSimpleTaximeter: false }],
    [{ allowProgressToPob: 'Y' }, { preventPOBWithoutComms: false }],
    [{ allowProgressToPob: 'N' }, { preventPOBWithoutComms: true }],
    [{ cpDeviceType: '' }, { chipPinDeviceType: undefined }],
    [
      { gpsFilterMaxSpeed: '120', gpsFilterMaxAcc: 'far' },
      { gpsFilterMaxSpeed: 120, gpsFilterMaxAcc: 0 },
    ],
    [{ shortBreakDurationMins: '' }, { shortBreakDuration: 0 }],
    [{ mailOption: 'Call me' }, { mailOptions: ['Call me'] }],
    [{ mailOption: [] }, { mailOptions: [] }],
    [{ mailOption: '' }, { mailOptions: undefined }],
    [
      { stdChargeCash: 7, showFlagDownBtn: 'Y' },
      { jobConfig: { standardCharges: { cash: [] } }, canFlagDown: true },
    ],
    [{ zorvSite: 12 }, { remoteSiteID: 12 }],
  ])('reads %j', (settings, expected) => {
    expect(configOf(settings)).toMatchObject(expected);
  });
});
