import { HttpClient, provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { ProviderToken } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';

import english from '../../assets/i18n/en.json';
import { FLEET_NAME } from '../driver-management-result';
import { ErrorHandling } from '../error-handling';
import { ApiOptionsProvider } from '../http-api.service';

/** A client with the app's texts, at an address of its own, whose requests the test answers. */
export function backOfficeTestBed<Client>(
  client: new (http: HttpClient, options: ApiOptionsProvider, errors: ErrorHandling) => Client,
  errorHandling: ProviderToken<ErrorHandling>,
  options: ApiOptionsProvider = { apiUrl: 'https://fleet.example/service?', jwt: 'token' },
) {
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideTranslateService({ lang: 'en' }),
      { provide: FLEET_NAME, useValue: 'Northern Cars' },
    ],
  });
  TestBed.inject(TranslateService).setTranslation('en', english);
  return {
    client: new client(TestBed.inject(HttpClient), options, TestBed.inject(errorHandling)),
    http: TestBed.inject(HttpTestingController),
  };
}
