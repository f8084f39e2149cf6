import type { DeviceStoreService } from '../app/state/device-store.service';
import { withoutSpaces } from '../login/model/phone-number';

/** Gives the account kept on this phone the number that its next login needs. */
export function keepPhoneNumber(deviceStore: DeviceStoreService, phoneNumber: string): void {
  const { name, phoneNo } = deviceStore.user.value ?? {};
  const isNamedByNumber = !name || withoutSpaces(name) === phoneNo;
  deviceStore.setUser({
    phoneNo: withoutSpaces(phoneNumber),
    ...(isNamedByNumber ? { name: phoneNumber } : {}),
  });
}
