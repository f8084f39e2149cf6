import { Injectable, OnDestroy } from '@angular/core';

import type { PictureDesk } from './picture-desk';
import type { PictureCall } from './picture.worker';

type Answer<Method extends keyof PictureDesk> = Awaited<ReturnType<PictureDesk[Method]>>;

/**
 * Works on a photograph in a worker, which takes all that it needed of the phone's memory with it when the page that
 * provides this is left.
 */
@Injectable()
export class DocumentCropService implements OnDestroy {
  private readonly worker = new Worker(new URL('./picture.worker', import.meta.url), { type: 'module' });
  private readonly failure = new Promise<never>((_, reject) => {
    this.worker.onerror = ({ message }) => reject(new Error(`The worker has failed: ${message}`));
  });

  constructor() {
    // Whoever waits for an answer hears of it.
    this.failure.catch(() => undefined);
  }

  ngOnDestroy(): void {
    this.worker.terminate();
  }

  call<Method extends keyof PictureDesk>(
    method: Method,
    ...parameters: Parameters<PictureDesk[Method]>
  ): Promise<Answer<Method>> {
    const answer = new Promise<Answer<Method>>((resolve, reject) => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = ({ data }: MessageEvent<{ answer: Answer<Method>; failure?: string }>) => {
        port1.close();
        if (data.failure === undefined) {
          resolve(data.answer);
        } else {
          reject(new Error(data.failure));
        }
      };
      this.worker.postMessage({ method, parameters } satisfies PictureCall, [port2]);
    });
    return Promise.race([answer, this.failure]);
  }
}
