import type { S3Client } from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { isAccessDenied } from '../errors/awsErrors.ts';
import { codedError } from '../errors/codedError.ts';
import { type AclReader, createAclReader } from './access-rights/accessRights.ts';
import { watchAccess } from './access-rights/watchAccess.ts';
import { readTags } from './copying/readTags.ts';
import { headObject, type ObjectHead } from './findObject.ts';
import { preserveOptionsFromHead } from './preservation.ts';
import type { PreserveSet } from './preserveSet.ts';

/** An object that is to be replaced. */
export interface ReplacedObject {
  head: ObjectHead;
  /** What the new object keeps of it. */
  preserve: PreserveSet;
  /** The user may not read its tags: the new object has none. Only where that was asked for. */
  lacksTags: boolean;
  /** Asked after the write: tells the user if not everybody can read the object any more who could before. */
  lostAccess: () => Promise<string | undefined>;
}

interface ReplacedOptions {
  /** The reader that a run over many objects shares. */
  readAcl?: AclReader;
  /** What somebody has just seen of it. */
  found?: ObjectHead;
  /** The user knows that tags are lost which cannot be read. */
  mayLoseTags?: boolean;
}

/**
 * Reads all that a new object is to keep of the one that it replaces. Fails where its tags cannot be read, as they would be
 * lost. Only a write on the condition that the ETag is still that of `head` may use it.
 */
export async function readReplaced(
  client: () => S3Client,
  address: ObjectAddress,
  { readAcl = createAclReader(), found, mayLoseTags = false }: ReplacedOptions = {},
): Promise<ReplacedObject> {
  const head = found ?? (await headObject(client(), address.bucketName, address.key));
  const [tags, acl] = await Promise.all([
    readTags(client(), address).catch((error) => explainTags(error, mayLoseTags)),
    readAcl(client(), address),
  ]);
  const lostAccess = await watchAccess(client(), address, acl);
  const preserve = preserveOptionsFromHead(head, tags, acl);
  return { head, preserve, lacksTags: tags === undefined, lostAccess };
}

/** Answers nothing where the tags may be lost. */
function explainTags(error: unknown, mayLoseTags: boolean): undefined {
  if (!isAccessDenied(error)) throw error;
  if (mayLoseTags) return undefined;
  throw Object.assign(
    codedError(
      'AccessDenied',
      'The object was left as it is: this profile may not read its tags, which would be lost. Check s3:GetObjectTagging.',
    ),
    { cause: error },
  );
}
