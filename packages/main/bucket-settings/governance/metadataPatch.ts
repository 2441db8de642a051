/*
 * Turns input of unknown shape into a patch with known fields, then lays that patch over what an
 * object has now. The first step needs no object and runs once for a request, so a bad patch fails
 * early. The second runs for each object, with the head found for it.
 */
import type { MetadataPatch } from '@corvane/bridge/bucket-settings/governance.ts';
import type { ContentHeaders } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import { normalizeUserMetadata, textOfValue } from '@corvane/bridge/bucket-settings/userMetadata.ts';
import { isRecord } from '../../requests/isRecord.ts';
import type { ContentDescription } from '../../s3/copying/copyTask.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import { rewrittenHeaders } from '../contentHeaders.ts';

/** A patch that has been looked at: S3 takes its keys, and no header in it is blank. */
interface NormalizedPatch extends ContentHeaders {
  mode: MetadataPatch['mode'];
  userMetadata: Record<string, string>;
}

export function normalizeMetadataPatch(input: unknown): NormalizedPatch {
  const { mode, userMetadata, ...headers } = isRecord(input) ? input : {};
  if (mode !== 'merge' && mode !== 'replace') throw new Error('Metadata mode must be merge or replace');
  // Fields are picked by name, so others in the input are dropped.
  return {
    mode,
    userMetadata: normalizeUserMetadata(userMetadata ?? {}),
    contentType: filled(headers.contentType),
    contentDisposition: filled(headers.contentDisposition),
    contentEncoding: filled(headers.contentEncoding),
    contentLanguage: filled(headers.contentLanguage),
    cacheControl: filled(headers.cacheControl),
  };
}

/** What the patch makes of an object as it is now. */
export function applyPatch(
  { mode, userMetadata, ...headers }: NormalizedPatch,
  found: ObjectHead,
): ContentDescription {
  // With { a: '1', b: '2' } on the object and { b: '3' } in the patch, merge gives a 1 and b 3,
  // while replace leaves only b 3. Merging can't remove a key.
  return {
    ...rewrittenHeaders(headers),
    Metadata: mode === 'merge' ? { ...found.Metadata, ...userMetadata } : userMetadata,
  };
}

const filled = (header: unknown) => textOfValue(header).trim() || undefined;
