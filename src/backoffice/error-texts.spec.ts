import german from '../assets/i18n/de.json';
import english from '../assets/i18n/en.json';
import french from '../assets/i18n/fr.json';
import { ChatResult } from './chat.service';
import { DriverManagementResult } from './driver-management-result';
import { DriverPortalResult } from './driver-portal-result';
import { ECommerceResult } from './e-commerce.service';
import { ReportErrorCode } from './report-web.service';

describe('texts of the result codes', () => {
  const tables = {
    chat: ChatResult,
    driverManagement: DriverManagementResult,
    driverPortal: DriverPortalResult,
    ecommerce: ECommerceResult,
    reportweb: ReportErrorCode,
  };
  const services = Object.keys(tables) as (keyof typeof tables)[];

  it.each(services)('exist for every refusal of %s, in each language', (service) => {
    const refusals = Object.entries(tables[service])
      .filter(([, code]) => typeof code === 'number' && code !== 0)
      .map(([name]) => name);

    for (const { error } of [english, german, french]) {
      expect(Object.keys(error[service])).toEqual(expect.arrayContaining(refusals));
    }
  });
});
