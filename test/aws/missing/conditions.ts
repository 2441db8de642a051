import type { HeadObjectCommandOutput, S3Client } from '@aws-sdk/client-s3';
import { errorReply } from '../awsError.ts';
import type { AwsRequest } from '../request.ts';
import { findObject } from './findObject.ts';

/** These would replace or delete an object whatever it is by now. */
const unchecked = ['DeleteObject', 'CompleteMultipartUpload'];

/** Whether a request writes on a condition that moto overlooks: nobody else may change the object between the check and the write. */
export function writesOnCondition({ operation = '', headers }: AwsRequest): boolean {
  const isUnchecked = unchecked.includes(operation) || 'x-amz-copy-source' in headers;
  return isUnchecked && ('if-match' in headers || 'if-none-match' in headers);
}

/**
 * Checks the conditions on a copy's source, and on what a copy, an upload in parts or a deletion would replace: moto overlooks
 * them.
 */
export async function refuseCondition(request: AwsRequest, moto: S3Client): Promise<Response | undefined> {
  const { headers } = request;
  const copied = copySourceOf(request);
  if (!copied && !unchecked.includes(request.operation ?? '')) return undefined;
  let failed: string | undefined;
  if (copied && Object.keys(headers).some((name) => name.startsWith('x-amz-copy-source-if-'))) {
    const source = await findObject(moto, copied, copied.versionId); // when it is missing, moto says so
    failed = source && failedCondition(source, headers, 'x-amz-copy-source-if-');
  }
  if (!failed && (headers['if-match'] || headers['if-none-match'])) {
    const replaced = await findObject(moto, request);
    if (!replaced && headers['if-match'])
      return errorReply(request, {
        status: 404,
        code: 'NoSuchKey',
        message: 'The specified key does not exist.',
      });
    failed = replaced && failedCondition(replaced, headers, 'if-');
  }
  if (!failed) return undefined;
  return errorReply(request, {
    status: 412,
    code: 'PreconditionFailed',
    message: 'At least one of the pre-conditions you specified did not hold',
    details: { Condition: failed },
  });
}

/** What a request copies. */
export function copySourceOf({ headers }: AwsRequest) {
  const [path, versionId] = headers['x-amz-copy-source']?.replace(/^\//, '').split('?versionId=') ?? [];
  if (!path) return undefined;
  const [bucket, key] = decodeURIComponent(path).split(/\/(.*)/s);
  return { bucket, key, versionId };
}

export function failedCondition(
  object: Pick<HeadObjectCommandOutput, 'ETag' | 'LastModified'>,
  headers: Record<string, string>,
  prefix: string,
): string | undefined {
  const plain = (etag = '') => etag.replaceAll('"', '');
  const isSame = (etag: string) => etag === '*' || plain(etag) === plain(object.ETag);
  const isNewer = (date: string) => object.LastModified! > new Date(date);
  const conditions: [string, (value: string) => boolean][][] = [
    [
      ['match', isSame],
      ['unmodified-since', (date) => !isNewer(date)],
    ],
    [
      ['none-match', (etag) => !isSame(etag)],
      ['modified-since', isNewer],
    ],
  ];
  for (const pair of conditions) {
    // The ETag decides alone where a date is given beside it.
    const [name, holds] = pair.find(([condition]) => headers[prefix + condition]) ?? [];
    if (name && !holds?.(headers[prefix + name]!)) return prefix + name;
  }
  return undefined;
}
