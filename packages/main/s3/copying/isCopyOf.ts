import { isDeepStrictEqual } from 'node:util';
import type { S3Client } from '@aws-sdk/client-s3';
import type { VersionAddress } from '@corvane/bridge/bucket-settings/versions.ts';
import type { VersionedAddress } from '@corvane/bridge/objects/browsing.ts';
import type { AclReader } from '../access-rights/accessRights.ts';
import { findObject, headObject, type ObjectHead } from '../findObject.ts';
import { isObjectArchived } from '../restoreHeader.ts';
import { contentOf, storageOf } from './copyTask.ts';
import { readAnnotations } from './readAnnotations.ts';
import { readTags } from './readTags.ts';

/**
 * Whether an object is surely as a copy of one of its versions would be: with the same content, description, tags, rights and
 * annotations, and not in an archive.
 */
export async function isCopyOf(
  client: S3Client,
  version: VersionAddress,
  readAcl: AclReader,
): Promise<boolean> {
  const { bucketName, key, versionId } = version;
  const now = await findObject(client, bucketName, key);
  if (!now || isObjectArchived(now)) return false;
  const then = await headObject(client, bucketName, key, versionId);
  return (
    isDeepStrictEqual(describe(now), describe(then)) &&
    (await hasSameRest(client, { bucketName, key, versionId: now.VersionId }, version, readAcl)) === true
  );
}

/** Whether an object has the tags, rights and annotations of another one; nothing when only the rights are not known. */
export async function hasSameRest(
  client: S3Client,
  object: VersionedAddress,
  other: VersionedAddress,
  readAcl: AclReader,
): Promise<boolean | undefined> {
  const readRest = async (object: VersionedAddress) => ({
    acl: await readAcl(client, object),
    tags: await readTags(client, object, object.versionId),
    annotations: (await readAnnotations(client, object)).map(({ AnnotationName, ETag, Size }) => ({
      AnnotationName,
      ETag,
      Size,
    })),
  });
  const [rest, wanted] = await Promise.all([readRest(object), readRest(other)]);
  return isDeepStrictEqual(rest, wanted) && (rest.acl ? true : undefined);
}

/** Whether the metadata and headers of one object say the same as those of another. */
export function hasSameDescription(object: ObjectHead, other: ObjectHead): boolean {
  return isDeepStrictEqual(descriptionOf(object), descriptionOf(other));
}

function descriptionOf(object: ObjectHead) {
  const { ExpiresString, MissingMeta, WebsiteRedirectLocation } = object;
  return { ...contentOf(object), ExpiresString, MissingMeta, WebsiteRedirectLocation };
}

function describe(object: ObjectHead) {
  const { ETag, ContentLength } = object;
  const { StorageClass: _, ServerSideEncryption = 'AES256', ...storage } = storageOf(object);
  // S3 encrypts by itself what is written today, and did not always do so.
  return {
    ...descriptionOf(object),
    ...storage,
    ServerSideEncryption,
    ETag,
    ContentLength,
  };
}
