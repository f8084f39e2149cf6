/*
 * Renders the page with given query parameters and checks which job number, if any, reaches the
 * message composer as that of a problem.
 */
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { of } from 'rxjs';

import { DriverPhone } from '../signon/testing/driver-phone';
import { DispatchPage } from './dispatch.page';
import { MessageComposerComponent } from './message-composer.component';

it.each([
  ['of the job that it concerns', { jobId: '7', problem: 'true' }, 7],
  ['no more, once it is reported', { jobId: '7' }, undefined],
  ['of no job while a street hire has no number', { problem: 'true' }, undefined],
])('takes the next message for a problem %s', (_, query, problemJobId) => {
  TestBed.configureTestingModule({
    providers: [{ provide: ActivatedRoute, useValue: { queryParamMap: of(convertToParamMap(query)) } }],
  });
  // The page's Conversation refreshes as soon as it is created, so the reply has to be there
  // before the component.
  new DriverPhone().replies['driverRetrieve'] = { chat: [] };
  const page = TestBed.createComponent(DispatchPage);
  // The composer exists and has its input only after this first rendering.
  page.detectChanges();
  const { componentInstance } = page.debugElement.query(By.directive(MessageComposerComponent));
  expect((componentInstance as MessageComposerComponent).problemJobId()).toBe(problemJobId);
});
