import * as s3 from '@aws-sdk/client-s3';
import type { AwsRequest } from './request.ts';

/** Every S3 operation with its method and the words that its query must have, as the SDK describes them. */
const s3Operations = Object.values(s3).flatMap((schema) => {
  if (!Array.isArray(schema) || schema[0] !== 9) return [];
  const [, , name, { http }] = schema as unknown as [9, string, string, { http: [string, string, number] }];
  if (/^List\w*Buckets$/.test(name)) return []; // these have no bucket to tell them by
  const [method, [path, search = '']] = [http[0], http[1].split('?')];
  const words = search.split('&').map((word) => word.replace(/^x-id=Get.*/, 'id').replace(/=.*/, ''));
  return [{ name, method, onObject: path !== '/', words: words.filter((word) => word && word !== 'x-id') }];
});

/** The name of the S3 operation that a request stands for. */
export function s3Operation({ method, bucket, key, query, headers }: AwsRequest): string | undefined {
  if (query['x-id']) return query['x-id'];
  if (!bucket) return 'ListBuckets';
  if (method === 'POST' && headers['content-type']?.startsWith('multipart/form-data')) return 'PostObject';
  const part = 'uploadId' in query;
  const copy = 'x-amz-copy-source' in headers;
  const named = s3Operations
    .filter((o) => o.method === method && o.onObject === !!key && o.words.every((word) => word in query))
    .sort((a, b) => b.words.length - a.words.length)[0];
  if (!key || named?.words.length) return named?.name;
  if (method === 'PUT' && part) return copy ? 'UploadPartCopy' : 'UploadPart';
  if (method === 'PUT') return copy ? 'CopyObject' : 'PutObject';
  if (method === 'GET') return part ? 'ListParts' : 'GetObject';
  if (method === 'DELETE') return part ? 'AbortMultipartUpload' : 'DeleteObject';
  return named?.name;
}
