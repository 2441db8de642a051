import type { PutObjectCommandInput } from '@aws-sdk/client-s3';
import mime from 'mime';
import { preserveRequestParams } from '../../../s3/preservation.ts';
import type { WriteCondition } from '../../../s3/writeOnCondition.ts';
import type { UploadTask } from '../messages.ts';

type Params = Pick<
  PutObjectCommandInput,
  'ContentType' | 'ContentEncoding' | 'ContentDisposition' | 'ACL' | 'Metadata'
>;

/** What the object is to have, however it is sent. */
export function objectParams(task: UploadTask, hasWebsiteAcl: boolean): Params {
  const kept = preserveRequestParams(task.preserve);
  return {
    ContentType: task.contentType || mime.getType(task.filePath) || 'application/octet-stream',
    ContentEncoding: task.contentEncoding,
    ContentDisposition: 'inline',
    ...kept,
    ...(task.metadata && { Metadata: { ...kept.Metadata, ...task.metadata } }),
    ...(applyWebsiteAcl(hasWebsiteAcl, task) && { ACL: 'public-read' }),
  };
}

/** An object that replaces another gets the ACL of that, if any. */
export function applyWebsiteAcl(hostsWebsite: boolean, { preserve }: Pick<UploadTask, 'preserve'>): boolean {
  return hostsWebsite && !preserve;
}

/** What the object must be like for the upload to write it. */
export function conditionalWriteParams({
  ifMatch,
  ifNoneMatch,
}: Pick<UploadTask, 'ifMatch' | 'ifNoneMatch'>): WriteCondition {
  if (ifMatch) return { IfMatch: ifMatch };
  return ifNoneMatch ? { IfNoneMatch: ifNoneMatch } : {};
}
