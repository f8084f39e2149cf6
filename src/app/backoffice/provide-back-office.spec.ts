import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { Observable } from 'rxjs';

import { AddressSearchWS } from '../../backoffice/address-search-ws.service';
import { ChatService, ChatVerb } from '../../backoffice/chat.service';
import { DriverManagementService, DriverManagementVerb } from '../../backoffice/driver-management.service';
import { DriverPortalService, DriverPortalVerb } from '../../backoffice/driver-portal.service';
import { ECommerceService } from '../../backoffice/e-commerce.service';
import type { Fleet } from '../../backoffice/model/fleet';
import { ReportWebService, ReportWebVerb } from '../../backoffice/report-web.service';
import type { DriverConfig } from '../../dispatch/model/driver-config';
import { AppStateService } from '../state/app-state.service';
import { varyEnvironment } from '../state/testing/vary-environment';
import { HubTrackApiConfig } from './api-configs';
import { GoogleMapsService } from './google-maps.service';
import { provideBackOffice } from './provide-back-office';

describe('provideBackOffice', () => {
  const fleet = { fleetID: 12, fleetURL: 'https://fleet.example' } as Fleet;

  beforeEach(() => {
    varyEnvironment({
      driverManagementApi: 'https://all.example/DrvManWS?',
      chatMsgApi: 'https://all.example/chatmail?',
    });
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideTranslateService(),
        provideBackOffice(),
      ],
    });
  });

  /** Where the request goes and with which authorisation; nothing when none is sent. */
  const sent = (request: () => Observable<unknown>) => {
    request().subscribe({ error: () => undefined });
    return TestBed.inject(HttpTestingController)
      .match(() => true)
      .map(({ request: { url, headers } }) => `${url} ${headers.get('Authorization') ?? ''}`.trim())
      .join();
  };

  const shared: [string, () => Observable<unknown>][] = [
    [
      'https://all.example/DrvManWS?listfleets',
      () => TestBed.inject(DriverManagementService).post(DriverManagementVerb.LIST_FLEETS, {}),
    ],
    ['https://all.example/chatmail?driverSend', () => TestBed.inject(ChatService).post(ChatVerb.SEND, {})],
    [
      'https://all.example/chatmailpoll?driverCheck',
      () => TestBed.inject(ChatService).post(ChatVerb.CHECK, {}),
    ],
  ];
  const ofTheFleet: [string, () => Observable<unknown>][] = [
    [
      'https://fleet.example/DriverDashboard/DrvPortISAPI.dll?ratings',
      () => TestBed.inject(DriverPortalService).post(DriverPortalVerb.RATINGS, {}),
    ],
    [
      'https://fleet.example/Ecommerce?resolvecharge',
      () => TestBed.inject(ECommerceService).resolveCharge(null),
    ],
    [
      'https://fleet.example/ReportsWS?run',
      () => TestBed.inject(ReportWebService).post(ReportWebVerb.RUN, {}),
    ],
    [
      'https://fleet.example/AddressSearchWS?locate',
      () => TestBed.inject(AddressSearchWS).locate('High Street', ''),
    ],
  ];

  it.each([...shared, ...ofTheFleet])('reaches %s with the token of the session', (url, request) => {
    TestBed.inject(AppStateService).setSession({ jwt: 'token', fleet });
    expect(sent(request)).toBe(`${url} bearer token`);
  });

  it.each(shared)('reaches %s without a login', (url, request) => {
    TestBed.inject(AppStateService).clearSession();
    expect(sent(request)).toBe(url);
  });

  it.each(ofTheFleet)('does not ask for %s without a fleet', (_, request) => {
    TestBed.inject(AppStateService).setSession({ jwt: 'token' });
    expect(sent(request)).toBe('');
  });

  it('searches addresses through the maps provider once the fleet wants it', () => {
    TestBed.inject(AppStateService).setSession({ fleet });
    TestBed.inject(GoogleMapsService).setGoogleAddressSearchEnabled(true);
    expect(sent(ofTheFleet[3][1])).toBe('https://fleet.example/AddressSearchWS-google?locate');
  });

  it('knows the tracking server while signed on', () => {
    const config = TestBed.inject(HubTrackApiConfig);
    expect(config.apiUrl).toBe('');
    const driverConfig = { trackingServerUrl: 'track.example' } as DriverConfig;
    TestBed.inject(AppStateService).setSession({ driverConfig, trackingID: 7 });
    expect([config.apiUrl, config.trackingId]).toEqual(['https://track.example/hubtrack?', 7]);
  });
});
