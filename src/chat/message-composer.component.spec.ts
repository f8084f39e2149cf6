/*
 * Types into the rendered composer and follows each message to the simulated phone's post calls. A
 * Subject as the answer keeps a message under way for as long as a test needs, which shows what a
 * second Enter does meanwhile. The draft and a message under way must outlast the component, so
 * some tests create a second composer and go on with that one.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { Observable, of, Subject, throwError } from 'rxjs';

import { ErrorAlertController } from '../app/alerts/error-alert.controller';
import { DriverPhone, wait } from '../signon/testing/driver-phone';
import { ChatMsgType } from './model/chat-message';
import { MessageComposerComponent } from './message-composer.component';

describe('MessageComposerComponent', () => {
  let phone: DriverPhone;
  let fixture: ComponentFixture<MessageComposerComponent>;
  const showToast = vi.fn(() => Promise.resolve());

  const reply = { chatID: 9, text: 'Hello', type: ChatMsgType.fromDriver, read: true };
  // The cast hides null from the type only: a missing element still comes back as null, which the
  // check for ready-made messages uses.
  const find = <T extends Element>(selector: string) =>
    (fixture.nativeElement as HTMLElement).querySelector<T>(selector) as T;
  const text = () => {
    fixture.detectChanges();
    return find<HTMLTextAreaElement>('textarea').value;
  };
  // Setting value from code fires no event, so the input event has to be sent for the component to
  // notice the text.
  const type = (value: string) => {
    const field = find<HTMLTextAreaElement>('textarea');
    field.value = value;
    field.dispatchEvent(new Event('input'));
  };
  // Enter is recognised by the line break it is about to insert, not by a key event.
  const pressEnter = async () => {
    find('textarea').dispatchEvent(new InputEvent('beforeinput', { inputType: 'insertLineBreak' }));
    await wait(0);
  };
  // Counts driverSend alone, since post carries other verbs as well.
  const attempts = () => phone.post.mock.calls.filter(([verb]) => verb === 'driverSend').length;

  beforeEach(() => {
    vi.useFakeTimers();
    showToast.mockClear();
    // The draft is kept outside the component and would otherwise fill the field of the next test.
    localStorage.removeItem('CHAT_DRAFT');
    vi.spyOn(console, 'warn').mockReturnValue();
    TestBed.configureTestingModule({
      providers: [{ provide: ErrorAlertController, useValue: { showToast } }],
    });
    phone = new DriverPhone();
    fixture = TestBed.createComponent(MessageComposerComponent);
    fixture.detectChanges();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('sends on Enter, once, and empties the field', async () => {
    const answer = new Subject<object>();
    phone.post.mockReturnValue(answer);
    type('Hello');
    await pressEnter();
    await pressEnter();
    expect([attempts(), text()]).toEqual([1, 'Hello']);
    answer.next(reply);
    await wait(0);
    expect(text()).toBe('');
    // The field is empty by now, so this Enter sends nothing.
    await pressEnter();
    expect(attempts()).toBe(1);
  });

  it('can send the next message after 10 s, whose lock a late answer leaves alone', async () => {
    const answers: Subject<object>[] = [];
    // One Subject per call, so that the first message can be answered after the second has been
    // sent.
    phone.post.mockImplementation((): Observable<object> => {
      answers.push(new Subject());
      return answers[answers.length - 1];
    });
    type('Hello');
    await pressEnter();
    await wait(10_000);
    type('Hello again');
    await pressEnter();
    expect(attempts()).toBe(2);
    answers[0].next(reply);
    await wait(0);
    // Had the late answer released the second message's lock, this would be a third attempt; had
    // it been taken for the second message's, the field would be empty.
    await pressEnter();
    expect([attempts(), text()]).toEqual([2, 'Hello again']);
  });

  it('says when a message cannot be sent, and keeps it', async () => {
    phone.post.mockReturnValue(throwError(() => new Error('no network')));
    type('Hello');
    await pressEnter();
    expect(showToast).toHaveBeenCalledOnce();
    // A new composer finds the unsent text again, but it belongs to the driver: with another user
    // the field is empty.
    fixture = TestBed.createComponent(MessageComposerComponent);
    expect(text()).toBe('Hello');
    phone.deviceStore.setUser({ id: 6 });
    expect(text()).toBe('');
  });

  it('reports a problem once and whole, wherever the driver has gone meanwhile', async () => {
    vi.spyOn(console, 'info').mockReturnValue();
    await phone.signOn();
    const answer = new Subject<object>();
    phone.post.mockReturnValue(answer);
    fixture.componentRef.setInput('problemJobId', 7);
    type('Hello');
    await pressEnter();
    fixture.destroy();
    fixture = TestBed.createComponent(MessageComposerComponent);
    expect(text()).toBe('Hello');
    await wait(15_000);
    // The new composer has the same text, whose sending is still unanswered, so Enter must not
    // send it twice.
    await pressEnter();
    expect(attempts()).toBe(1);
    answer.next(reply);
    await wait(0);
    // The report still carries job 7, though the composer that was given this number is gone and
    // the new one never was.
    expect(phone.sent('PR')).toMatchObject([{ JN: 7, PRD: 'Hello' }]);
    expect([text(), showToast.mock.calls]).toEqual(['', []]);
  });

  it("offers the fleet's ready-made messages, and leaves what is typed alone", async () => {
    expect(find('.quiet')).toBeNull();
    phone.deviceStore.setPreDefinedMsgs(['On my way']);
    // Stands for the driver's pick from the list.
    Object.assign(phone.alerts, { choose: () => Promise.resolve('On my way') });
    phone.post.mockReturnValue(of(reply));
    type('Half a sen');
    fixture.detectChanges();
    find<HTMLElement>('.quiet').click();
    await wait(0);
    expect(phone.post).toHaveBeenCalledWith('driverSend', { text: 'On my way', despatchGroupID: 0 });
    // Sending a ready-made message succeeds here, yet must not empty the field as sending the
    // typed text does.
    expect(text()).toBe('Half a sen');
  });
});
