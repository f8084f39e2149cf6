import type { DriverDemographic } from '../../backoffice/model/driver-demographic';
import type { OnboardingDriver } from '../../onboarding/model/onboarding-driver';
import { toUsDate } from '../../register/model/us-date';

/** What the fleet's administration has on a driver, as driver management would tell it. */
export function demographicOf(driver: OnboardingDriver): DriverDemographic {
  const { homeAddressObj, nextOfKinObj } = driver;
  return {
    fullname: driver.fullName,
    email: driver.email,
    dob: toUsDate(driver.dob?.split('T')[0] ?? ''),
    address: homeAddressObj?.address,
    postcode: homeAddressObj?.postcode,
    homeTelNo: driver.homeNumber,
    mobileTelNo: driver.mobileNumber,
    nextOfKin: nextOfKinObj,
  };
}
