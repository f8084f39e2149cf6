import { inject, Injectable } from '@angular/core';

import { Platform } from './platform';

const photoOptions = { quality: 75, correctOrientation: true };

/** Pictures and files for the app: from the phone's camera, its photos and its files. A browser asks for a file. */
@Injectable({ providedIn: 'root' })
export class PageCamera {
  private readonly platform = inject(Platform);

  /** Undefined, as for the others, when the driver changes their mind. */
  async takePhoto(): Promise<Blob | undefined> {
    if (!this.platform.isDevice) {
      const file = await chooseInBrowser('image/*', 'environment');
      // Without the name, which the browser has made up.
      return file?.slice(0, file.size, file.type);
    }
    const { Camera, EncodingType } = await import('@capacitor/camera');
    const photo = await unlessCancelled(
      Camera.takePhoto({ ...photoOptions, encodingType: EncodingType.JPEG }),
    );
    return load(photo?.webPath, 'image/jpeg');
  }

  /** A file, which has a name, or a picture without one. */
  async choosePhoto(): Promise<Blob | undefined> {
    if (!this.platform.isIos) {
      return this.chooseFile('image/png', 'image/jpeg');
    }
    const { Camera, MediaTypeSelection } = await import('@capacitor/camera');
    const chosen = await unlessCancelled(
      Camera.chooseFromGallery({ ...photoOptions, mediaType: MediaTypeSelection.Photo, limit: 1 }),
    );
    return load(chosen?.results[0]?.webPath, 'image/jpeg');
  }

  async chooseFile(...types: string[]): Promise<File | undefined> {
    if (!this.platform.isDevice) {
      return chooseInBrowser(types.join());
    }
    const { FilePicker } = await import('@capawesome/capacitor-file-picker');
    const picked = await unlessCancelled(FilePicker.pickFiles({ types, limit: 1 }));
    const file = picked?.files[0];
    const content = await load(file?.webPath, file?.mimeType);
    return file && content && new File([content], file.name, { type: file.mimeType });
  }
}

/** The plugins call it a failure. */
async function unlessCancelled<T>(answer: Promise<T>): Promise<T | undefined> {
  try {
    return await answer;
  } catch (error) {
    if (/cancel/i.test(String(error))) {
      return undefined;
    }
    throw error;
  }
}

/** The plugins leave the file with the phone and tell where. */
async function load(address: string | undefined, type: string | undefined): Promise<Blob | undefined> {
  return address ? new Blob([await (await fetch(address)).blob()], { type }) : undefined;
}

function chooseInBrowser(accept: string, capture?: string): Promise<File | undefined> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept });
  if (capture) {
    // A phone's browser then opens the camera.
    input.setAttribute('capture', capture);
  }
  return new Promise((resolve) => {
    input.addEventListener('change', () => resolve(input.files?.[0]));
    input.addEventListener('cancel', () => resolve(undefined));
    input.click();
  });
}
