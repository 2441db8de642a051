import { archiveClasses } from '@corvane/bridge/bucket-settings/archive.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import type { RunScope } from '../steps/step.ts';
import { keyOf } from '../steps/step.ts';
import type { Selection } from './selection.ts';

/** An object as a listing tells of it. */
export interface RemoteObject {
  key: string;
  /** Nothing on servers that do not tell. */
  eTag: string | undefined;
  size: number;
  lastModified: Date | undefined;
  /** The object's content cannot be read before it is restored. */
  isArchived: boolean;
}

type Place = Pick<RunScope, 'client' | 'profile' | 'oddKeys'>;

/** Lists what a pull is to look at, a page at a time. The next one is on its way meanwhile, and the first from the call on. */
export function listSelected(
  scope: Place,
  selection: Selection,
  signal: AbortSignal,
): AsyncGenerator<RemoteObject[]> {
  return selection.isWhole ? listAll(scope, keyOf(scope, ''), signal) : listPaths(scope, selection, signal);
}

async function* listPaths(
  scope: Place,
  selection: Selection,
  signal: AbortSignal,
): AsyncGenerator<RemoteObject[]> {
  for (const path of selection.outermost) {
    const spelled = [...selection.spellingsOf(path)].map((spelling) => keyOf(scope, '') + spelling);
    for (const key of new Set([keyOf(scope, path), ...spelled])) {
      const { objects, next } = await ask(scope, key, signal);
      yield objects;
      // Many other keys begin with this one: it comes first, and what lies in it as a folder is still to come.
      if (next) yield* listAll(scope, `${key}/`, signal);
    }
  }
}

async function* listAll(
  scope: Place,
  prefix: string,
  signal: AbortSignal,
  first = askAhead(scope, prefix, signal),
): AsyncGenerator<RemoteObject[]> {
  for (let coming: typeof first | undefined = first; coming; ) {
    const { objects, next }: Awaited<typeof first> = await coming;
    coming = next ? askAhead(scope, prefix, signal, next) : undefined;
    yield objects;
  }
}

function askAhead(...question: Parameters<typeof ask>): ReturnType<typeof ask> {
  const coming = ask(...question);
  // The page may fail before anybody waits for it.
  coming.catch(() => {});
  return coming;
}

async function ask({ client, profile }: Place, prefix: string, signal: AbortSignal, token?: string) {
  signal.throwIfAborted();
  // Compatible servers may refuse what they do not know.
  const tellsRestored = !client.config.isCustomEndpoint;
  const page = await listPage(client, {
    Bucket: profile.bucketName,
    Prefix: prefix,
    ContinuationToken: token,
    ...(tellsRestored && { OptionalObjectAttributes: ['RestoreStatus'] }),
  });
  const next = page.NextContinuationToken;
  if (page.IsTruncated && !next)
    throw new Error('S3 reported a truncated listing without a continuation token');
  const objects = (page.Contents ?? []).map(
    ({ Key = '', ETag, Size = 0, LastModified, StorageClass, RestoreStatus }): RemoteObject => ({
      key: Key,
      eTag: ETag,
      size: Size,
      lastModified: LastModified,
      isArchived:
        tellsRestored && archiveClasses.includes(StorageClass ?? '') && !RestoreStatus?.RestoreExpiryDate,
    }),
  );
  return { objects, next };
}
