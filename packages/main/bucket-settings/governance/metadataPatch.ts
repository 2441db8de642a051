import type { MetadataPatch } from '@corvane/bridge/bucket-settings/governance.ts';
import type { ContentHeaders } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import { isRecord } from '../../isRecord.ts';
import type { ContentDescription, ObjectHead } from '../../objects/index.ts';
import { rewrittenHeaders } from '../contentHeaders.ts';

/** A patch that has been looked at: S3 takes its keys, and no header in it is blank. */
export interface NormalizedPatch extends ContentHeaders {
  mode: MetadataPatch['mode'];
  userMetadata: Record<string, string>;
}

/** S3's limit for all keys and values of an object together, in bytes. */
const mostMetadata = 2048;

export function normalizeMetadataPatch(input: unknown): NormalizedPatch {
  const { mode, userMetadata, ...headers } = isRecord(input) ? input : {};
  if (mode !== 'merge' && mode !== 'replace') throw new Error('Metadata mode must be merge or replace');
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
  return {
    ...rewrittenHeaders(headers),
    Metadata: mode === 'merge' ? { ...found.Metadata, ...userMetadata } : userMetadata,
  };
}

function normalizeUserMetadata(given: unknown): Record<string, string> {
  if (!isRecord(given)) throw new Error('Custom metadata must be an object');
  const entries = Object.entries(given).map(([name, value]) => {
    const key = name.trim().toLowerCase();
    if (!/^[a-z0-9][a-z0-9._-]*$/.test(key)) throw new Error(`Invalid custom metadata key: ${name}`);
    return [key, textOf(value)] as const;
  });
  if (Buffer.byteLength(entries.flat().join('')) > mostMetadata) {
    throw new Error("Custom metadata exceeds S3's 2 KB user-metadata limit");
  }
  return Object.fromEntries(entries);
}

/** Users write the map as JSON, so a value can be anything that JSON knows. */
const textOf = (value: unknown) =>
  typeof value === 'object' && value ? JSON.stringify(value) : String(value ?? '');

const filled = (header: unknown) => textOf(header).trim() || undefined;
