import { inject, Injectable } from '@angular/core';
import { TranslateParser, TranslateService } from '@ngx-translate/core';

/**
 * What a driver reads: the key of one of the app's own texts, alone or with what fills it in, or the ready `text` of
 * a server, a customer or a driver.
 */
export type AlertText =
  string | { readonly key: string; readonly params: object } | { readonly text: string };

/** Only the app's own texts can make words bold, by <b> and </b>. Whatever fills them in is shown as it stands. */
@Injectable({ providedIn: 'root' })
export class AlertTexts {
  private readonly translate = inject(TranslateService);
  private readonly parser = inject(TranslateParser);

  plain(text: AlertText): string;
  plain(text: AlertText | undefined): string | undefined;
  plain(text: AlertText | undefined): string | undefined {
    return text && this.parts(text).join('');
  }

  nodes(text: AlertText): Node[] {
    return this.parts(text).map((part, index) => {
      const node = index % 2 ? document.createElement('b') : document.createDocumentFragment();
      node.append(part);
      return node;
    });
  }

  /** Every second part is bold. */
  private parts(text: AlertText): string[] {
    if (typeof text === 'object' && 'text' in text) {
      return [text.text];
    }
    const { key, params } = typeof text === 'string' ? { key: text, params: {} } : text;
    // Filled in last, so that no parameter is taken for markup.
    return (this.translate.instant(key) as string)
      .split(/<b>(.*?)<\/b>/s)
      .map((part) => this.parser.interpolate(part, params) ?? '');
  }
}
