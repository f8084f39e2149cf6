import { TestBed } from '@angular/core/testing';

import { InAppBrowser } from './in-app-browser';

describe('InAppBrowser', () => {
  const tab = { opener: window as Window | null, close: vi.fn() };
  const openTab = vi.spyOn(window, 'open').mockReturnValue(tab as unknown as Window);
  beforeEach(() => vi.clearAllMocks());

  it.each([
    ['https://fleet.example/rota', 'https://fleet.example/rota'],
    ['www.fleet.example/rota', 'https://www.fleet.example/rota'],
  ])('opens %s in a tab of its own, and closes that', async (address, opened) => {
    const browser = TestBed.inject(InAppBrowser);
    await browser.open(address);
    expect(String(openTab.mock.calls[0][0])).toBe(opened);
    expect(tab.opener).toBeNull();
    await browser.close();
    expect(tab.close).toHaveBeenCalledOnce();
  });

  it.each(['javascript:alert(1)', 'data:text/html,<script>alert(1)</script>'])(
    'does not open %s',
    async (address) => {
      await expect(TestBed.inject(InAppBrowser).open(address)).rejects.toThrow('Not a web address');
      expect(openTab).not.toHaveBeenCalled();
    },
  );
});
