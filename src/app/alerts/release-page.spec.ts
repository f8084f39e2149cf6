import { releasePageAfterOverlays } from './release-page';

describe('releasePageAfterOverlays', () => {
  it('gives the page back when the last of two overlays that close together is gone', () => {
    vi.useFakeTimers();
    document.body.innerHTML =
      '<ion-router-outlet aria-hidden="true"></ion-router-outlet><ion-loading></ion-loading><ion-alert></ion-alert>';
    document.body.className = 'dark backdrop-no-scroll';
    const isReleased = () => !document.querySelector('[aria-hidden]') && document.body.className === 'dark';
    releasePageAfterOverlays();

    const close = (name: string, event: string) => {
      const overlay = document.querySelector(name);
      overlay?.dispatchEvent(new CustomEvent(event, { bubbles: true }));
      overlay?.remove();
      vi.runAllTimers();
    };
    close('ion-loading', 'ionLoadingDidDismiss');
    expect(isReleased()).toBe(false);
    close('ion-alert', 'ionAlertDidDismiss');
    expect(isReleased()).toBe(true);
  });
});
