import { request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';
import type { ObjectAddress } from './browsing.ts';

/** An object read as text, and what is needed to write it back. */
export interface ObjectText {
  /** In UTF-8, as a Blob, which crosses without holding up the window. */
  text: Blob;
  /** What the text is saved as. */
  contentType: string;
  /** The size of the object as it is stored. */
  size: number;
  /** With its quotes. */
  eTag: string;
  /** ISO 8601. */
  lastModified: string;
  versionId?: string | undefined;
  /** Why the text can only be looked at: written back, it would not be the same. */
  notEditable?: string | undefined;
}

export interface TextEdit extends ObjectAddress {
  content: string;
  /** The ETag of the object as the editor has read it: no other is replaced. */
  expectedETag: string;
  contentType?: string | undefined;
  /** A hidden copy of the object as it was is made first unless this is false. */
  createBackup?: boolean | undefined;
  confirm: boolean;
}

export interface SavedText {
  eTag?: string | undefined;
  versionId?: string | undefined;
  backupKey?: string | undefined;
  /** What could not be kept of the object, for the user. */
  warning?: string | undefined;
}

/** Somebody else has changed the object since (code "EDIT_CONFLICT"): nothing was written. */
export interface EditConflict extends CodedFailure {
  currentETag?: string | undefined;
}

/** Reading small objects as text, and saving what users change in them. */
export const objectTextRequests = {
  tier4GetObjectTextContent: request<ObjectAddress, Answer<ObjectText>>(
    'tier4:getObjectTextContent',
    'reads',
  ),
  tier4SaveObjectTextContent: request<TextEdit, ({ success: true } & SavedText) | EditConflict>(
    'tier4:saveObjectTextContent',
    'changes',
  ),
};
