export interface CapturedDocument {
  readonly fileName: string;
  /** The page itself, as a data address. */
  readonly filePath: string;
}

/** Takes pictures and files of documents, as the documents feature does. The routes that need it provide it. */
export abstract class DocumentCapture {
  /** Lets the driver choose where the page comes from. Never settles when the driver cancels. */
  abstract selectDocument(
    imageNumber: number,
    files: CapturedDocument[],
    imagesOnly?: boolean,
  ): Promise<CapturedDocument>;
}
