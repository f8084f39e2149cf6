/*
 * Drives the form base class through a small page with three fields, with the alerts replaced by
 * mocks. Most tests hand `onConfirm` an action and then look at where its outcome went: to
 * `error()`, to a callback or to an alert. The others watch what the fields do by themselves, such
 * as names that get their capitals and a view that follows the form.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup, Validators } from '@angular/forms';
import { EMPTY, NEVER, Observable, of, Subject, throwError } from 'rxjs';

import { AlertPresenterService } from '../alerts/alert-presenter.service';
import { FormPageBase } from './form-page-base';

@Component({ template: '{{ isFormValid() }}' })
class PasswordPage extends FormPageBase {
  readonly name = new FormControl('');
  readonly first = new FormControl('secret', Validators.required);
  readonly second = new FormControl('secret', this.matchesValueFrom('first'));
  readonly form = new FormGroup({ name: this.name, first: this.first, second: this.second });

  constructor() {
    super();
    // The validator of `second` first ran before the control had a parent, where it finds no
    // match. Joining the group does not run it again, so without this call the form would start
    // out invalid.
    this.second.updateValueAndValidity();
    this.autoCapitalizeWords([this.name]);
  }
}

describe('FormPageBase', () => {
  const loadingEnded = vi.fn();
  // `whileLoading` runs the work at once and notes its end on success and failure alike, so
  // `loadingEnded` shows that the loading was closed.
  const alerts = {
    show: vi.fn((_alert: object) => Promise.resolve({})),
    whileLoading: vi.fn((_message: unknown, work: () => Promise<unknown>) => work().finally(loadingEnded)),
  };
  const page = () => TestBed.createComponent(PasswordPage).componentInstance;

  beforeEach(() => {
    vi.clearAllMocks();
    TestBed.configureTestingModule({
      providers: [{ provide: AlertPresenterService, useValue: alerts }],
    });
  });

  it('does not send a form that became invalid by a change in another field', async () => {
    const form = page();
    const action = vi.fn(() => EMPTY);
    // This runs the validators of `first` but not those of `second`, which still holds its answer
    // from when both were "secret". `onConfirm` has to ask again to find the mismatch.
    form.first.setValue('another');
    expect(form.second.valid).toBe(true);

    await form.onConfirm(action);

    expect(action).not.toHaveBeenCalled();
    expect(alerts.whileLoading).not.toHaveBeenCalled();
    expect(form.second.errors).toEqual({ isMatching: false });
    expect(form.second.touched).toBe(true);
  });

  it('sends once, however often the driver taps, and again afterwards', async () => {
    const form = page();
    const reply = new Subject<void>();
    const action = vi.fn(() => reply);

    const first = form.onConfirm(action);
    // The first call is still waiting for the reply, so this one returns at once without running
    // the action.
    await form.onConfirm(action);
    reply.complete();
    await first;
    expect(action).toHaveBeenCalledTimes(1);
    expect(loadingEnded).toHaveBeenCalledTimes(1);

    await form.onConfirm(() => EMPTY);
    expect(loadingEnded).toHaveBeenCalledTimes(2);
  });

  // An empty result means success and anything else is what the page shows as wrong. Of a stream
  // the last value counts: "refused" followed by undefined is a success.
  it.each<[string, () => Observable<unknown> | Promise<unknown>, boolean]>([
    ['a stream that ends without a value', () => EMPTY, true],
    ['the last value of a stream', () => of('refused', undefined), true],
    ['a promise', () => Promise.resolve('refused'), false],
  ])('takes %s as the result', async (_, action, isSuccess) => {
    const form = page();
    const onSuccess = vi.fn();
    await form.onConfirm(action, { onSuccess });

    expect(onSuccess).toHaveBeenCalledTimes(isSuccess ? 1 : 0);
    expect(form.error()).toBe(isSuccess ? undefined : 'refused');
    expect(alerts.show).not.toHaveBeenCalled();
  });

  it.each([
    ['a text as it is', 'No such card', { text: 'No such card' }],
    [
      'a failure that has a text',
      { translatableMessage: of('Keine Verbindung') },
      { text: 'Keine Verbindung' },
    ],
    ['any other in general words', new Error('x is undefined'), 'error.generic'],
  ])('shows %s', async (_, failure, message) => {
    await page().onConfirm(() => throwError(() => failure), { customErrorButton: { text: 'login.forgot' } });

    // The first button is compared loosely because its handler is wrapped in a new function, even
    // when the options give none.
    const buttons = [expect.objectContaining({ text: 'login.forgot' }), { text: 'common.ok' }];
    expect(alerts.show).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ message, buttons }));
    expect(loadingEnded).toHaveBeenCalled();
  });

  it('leaves to onError what its predicate takes', async () => {
    const form = page();
    const onError = vi.fn();
    const options = { onError, onErrorPredicate: (error: unknown) => error === 'mine' };

    // The same error arrives once as a result and once as a failure; the predicate is asked in
    // both cases.
    await form.onConfirm(() => of('mine'), options);
    await form.onConfirm(() => throwError(() => 'mine'), options);
    expect(onError).toHaveBeenCalledTimes(2);
    expect(alerts.show).not.toHaveBeenCalled();

    await form.onConfirm(() => of('other'), options);
    expect(onError).toHaveBeenCalledTimes(2);
    expect(form.error()).toBe('other');
  });

  it('reports an action that breaks before it starts', async () => {
    // It throws before there is a stream or a promise. As the action is called inside the `try`,
    // this ends like any other failure, in an alert.
    await page().onConfirm(() => {
      throw new Error('broken');
    });
    expect(alerts.show).toHaveBeenCalledTimes(1);
    expect(loadingEnded).toHaveBeenCalled();
  });

  // A small letter is raised at the start of a word unless a space follows it: the "a" in "john a
  // smith" stays, the one that ends "mary jo a" does not. In "2nd" the digit comes first, so the
  // "n" starts no word.
  it.each([
    ['john smith', 'John Smith'],
    ['mary jo a', 'Mary Jo A'],
    ['john a smith', 'John a Smith'],
    ["anne-marie o'neil", "Anne-Marie O'Neil"],
    ['2nd street', '2nd Street'],
    ['MacDonald', 'MacDonald'],
    ['élise müller', 'Élise Müller'],
  ])('capitalises "%s" once the driver pauses', (typed, name) => {
    vi.useFakeTimers();
    const form = page();
    const changes = vi.fn();
    form.name.valueChanges.subscribe(changes);
    form.name.setValue(typed);
    // One millisecond short of the pause of 350, so nothing may have changed yet.
    vi.advanceTimersByTime(349);
    expect(form.name.value).toBe(typed);
    vi.advanceTimersByTime(5000);
    vi.useRealTimers();

    expect(form.name.value).toBe(name);
    // One change for the typing and at most one for the rewriting. A capitalised name comes out
    // the same when it passes through again, which ends the round.
    expect(changes.mock.calls.length).toBeLessThanOrEqual(2);
  });

  it('shows a change that code makes in the form', async () => {
    const fixture = TestBed.createComponent(PasswordPage);
    await fixture.whenStable();
    expect(fixture.nativeElement.textContent).toBe('true');

    fixture.componentInstance.first.setValue('');
    await fixture.whenStable();
    expect(fixture.nativeElement.textContent).toBe('false');
    // Two of the three fields count as filled in, since `second` keeps its earlier answer: 0.4 +
    // 2/3 × 0.3 = 0.6.
    expect(fixture.componentInstance.progressForForm(0.4, 0.7)).toBeCloseTo(0.6);
  });

  it('does not hold the page open for an action that never ends', () => {
    const fixture = TestBed.createComponent(PasswordPage);
    // This promise stays pending, so the test must not await it.
    void fixture.componentInstance.onConfirm(() => NEVER);
    expect(() => fixture.destroy()).not.toThrow();
  });
});
