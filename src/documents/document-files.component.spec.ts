import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { DocumentFilesComponent } from './document-files.component';
import { DocumentFile, DocumentFileType } from './model/driver-document';

describe('the pages of a document', () => {
  const confirm = vi.fn();
  const stored: DocumentFile = {
    fileName: 'policy.pdf',
    fileType: DocumentFileType.PDF,
    filePath: 'https://x',
  };

  async function create(file: DocumentFile) {
    TestBed.configureTestingModule({
      providers: [provideTranslateService(), { provide: AlertPresenterService, useValue: { confirm } }],
    });
    const fixture = TestBed.createComponent(DocumentFilesComponent);
    fixture.componentRef.setInput('files', [file]);
    fixture.componentRef.setInput('canOpen', true);
    fixture.componentRef.setInput('canRemove', true);
    await fixture.whenStable();
    const host = fixture.nativeElement as HTMLElement;
    return { host, component: fixture.componentInstance };
  }

  it.each([
    { what: 'a stored PDF', file: stored, opens: true },
    { what: 'an attached PDF', file: { ...stored, hasADataURI: true }, opens: false },
  ])('promise to open $what: $opens', async ({ file, opens }) => {
    const { host, component } = await create(file);
    const opened = vi.fn();
    component.opened.subscribe(opened);
    expect(host.textContent.includes('tapToView')).toBe(opens);
    host.querySelector<HTMLElement>('.page')?.click();
    expect(opened).toHaveBeenCalledTimes(opens ? 1 : 0);
  });

  it('go only when the driver is sure', async () => {
    const { host, component } = await create(stored);
    const removed = vi.fn();
    component.removed.subscribe(removed);
    for (const isSure of [false, true]) {
      confirm.mockResolvedValueOnce(isSure);
      host.querySelector<HTMLElement>('.remove')?.click();
      await new Promise((resolve) => setTimeout(resolve));
      expect(removed.mock.calls).toEqual(isSure ? [[stored]] : []);
    }
  });
});
