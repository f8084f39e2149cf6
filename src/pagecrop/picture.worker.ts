import { PictureDesk } from './picture-desk';

export interface PictureCall {
  readonly method: string;
  readonly parameters: readonly unknown[];
}

const desk = new PictureDesk() as unknown as Record<string, (...parameters: unknown[]) => unknown>;

/** Each call brings the port for its answer. */
addEventListener('message', async ({ data, ports: [port] }: MessageEvent<PictureCall>) => {
  try {
    const answer = await desk[data.method](...data.parameters);
    const picture = (answer as { picture?: ImageBitmap } | undefined)?.picture;
    port.postMessage({ answer }, picture ? [picture] : []);
  } catch (error) {
    port.postMessage({ failure: String(error) });
  }
});
