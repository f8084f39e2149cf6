import { HttpClient, HttpEventType, HttpHeaderResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { first, map, Observable, timeout } from 'rxjs';

import { DocumentFile, DocumentFileType } from './model/driver-document';

/** For each file, in milliseconds. */
const azureAccessTimeout = 60_000;

/** Where the pages of documents lie. The driver portal gives out an address for each, to write to or to read from. */
@Injectable({ providedIn: 'root' })
export class BlobStorageService {
  private readonly http = inject(HttpClient);

  /** Finds out that a page is there and what it is. Whoever shows it loads it from its address, and only once. */
  read(address: string, storedName: string): Observable<DocumentFile> {
    return this.http.get(address, { observe: 'events', responseType: 'blob', reportProgress: true }).pipe(
      first((event): event is HttpHeaderResponse => event.type === HttpEventType.ResponseHeader),
      timeout(azureAccessTimeout),
      map((head) => {
        if (!head.ok) {
          throw new Error(`The page was refused with ${head.status}`);
        }
        const mediaType = (head.headers.get('Content-Type') ?? '').split(';', 1)[0];
        const extension = extensionOf(mediaType);
        return {
          fileName: `${storedName.split('/').at(-1)}.${extension}`,
          fileType: extension === 'pdf' ? DocumentFileType.PDF : DocumentFileType.IMAGE,
          filePath: head.url ?? address,
        };
      }),
    );
  }

  write(address: string, content: Blob): Observable<unknown> {
    const headers = { 'x-ms-blob-type': 'BlockBlob', 'x-ms-meta-FileType': extensionOf(content.type) };
    return this.http
      .put(address, content, { headers, responseType: 'text' })
      .pipe(timeout(azureAccessTimeout));
  }
}

/** "jpg" for "image/jpeg". */
function extensionOf(mediaType: string): string {
  const extension = mediaType.split('/').at(-1)?.toLowerCase() || 'unknown';
  return extension === 'jpeg' ? 'jpg' : extension;
}
