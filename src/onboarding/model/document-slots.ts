import type { DocumentLists, OnboardingDocument } from './onboarding-document';
import { OnboardingDocType, OnboardingDocumentTemplate } from './onboarding-template';

/** The place of one document that the fleet requires, and what is in it. */
export interface DocumentSlot {
  readonly key: string;
  readonly template: OnboardingDocumentTemplate;
  /** Null for a document of the driver's own. */
  readonly vehicleId: number | null;
  readonly document: OnboardingDocument | null;
}

const customTypes: readonly string[] = [OnboardingDocType.DOC_DRIVER, OnboardingDocType.DOC_VEHICLE];

/** Each document fills one slot; one that waits for approval comes before the one that it will replace. */
export function documentSlots(
  templates: readonly OnboardingDocumentTemplate[],
  { approvalDocs = [], currentDocs = [], futureDocs = [] }: DocumentLists,
  vehicleId: number | null = null,
): DocumentSlot[] {
  const unused = [...approvalDocs, ...currentDocs, ...futureDocs];
  return templates
    .filter(({ docMandatory }) => docMandatory)
    .map((template) => {
      const place = unused.findIndex(
        ({ type, name }) => type === template.type && (!customTypes.includes(type) || name === template.name),
      );
      return {
        key: [template.type, template.name, vehicleId ?? ''].join('/'),
        template,
        vehicleId,
        document: place < 0 ? null : unused.splice(place, 1)[0],
      };
    });
}

/** The lists with a document that was just handed in, in the place of its former version. */
export function withHandedIn<Lists extends DocumentLists>(lists: Lists, document: OnboardingDocument): Lists {
  const others = (documents: readonly OnboardingDocument[] = []) =>
    documents.filter(({ documentID }) => documentID !== document.documentID);
  return {
    ...lists,
    approvalDocs: [document, ...others(lists.approvalDocs)],
    currentDocs: others(lists.currentDocs),
    futureDocs: others(lists.futureDocs),
  };
}
