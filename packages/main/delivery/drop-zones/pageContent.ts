import type { DropZone, SignedForm } from '@corvane/bridge/delivery/dropZones.ts';

/** What an upload page is told, beside what stands on it. */
export interface PageContent
  extends Pick<DropZone, 'maxSizeBytes' | 'maxFiles' | 'allowedContentTypes'>,
    SignedForm {
  /** ISO text. */
  endsAt: string;
}
