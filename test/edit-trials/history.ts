import { GetObjectCommand, ListObjectVersionsCommand, type S3Client } from '@aws-sdk/client-s3';
import { bareETag } from '../../packages/main/s3/eTags.ts';
import { idOf, startOf } from '../sync-trials/contents.ts';
import type { Colleague } from './colleague.ts';

/** A state of an object. */
export interface Version {
  id: string;
  /** Whose text it is; nothing of a mark that it was deleted. */
  text: string | undefined;
  isWhole: boolean;
  /** Without quotes, or "deleted". */
  eTag: string;
  /** Somebody has brought back an earlier version. */
  isRestored: boolean;
}

/** All states of each object, from the first one on. */
export async function readHistory(client: S3Client, colleague: Colleague): Promise<Map<string, Version[]>> {
  const history = new Map<string, Version[]>();
  const { Versions = [] } = await client.send(new ListObjectVersionsCommand({ Bucket: 'photos' }));
  for (const { Key = '', VersionId: id = '', ETag } of Versions.reverse()) {
    const { Body } = await client.send(new GetObjectCommand({ Bucket: 'photos', Key, VersionId: id }));
    const bytes = Buffer.from(await Body!.transformToByteArray());
    const versions = history.get(Key) ?? [];
    history.set(Key, versions);
    const isRestored = colleague.restored.has(id);
    versions.push({ id, text: startOf(bytes), isWhole: !!idOf(bytes), eTag: bareETag(ETag), isRestored });
    const mark = colleague.deleted.get(id);
    if (mark) versions.push({ id: mark, text: undefined, isWhole: true, eTag: 'deleted', isRestored });
  }
  return history;
}
