/*
 * Tells whether an S3 request relies on a feature that a provider lacks: `usesAny` turns a list of
 * feature names into one test over method and headers, and `notImplemented` is the 501 fault that
 * fits a match.
 */
import type { Fault } from '../faults.ts';
import type { AwsRequest } from '../request.ts';

/** What some S3-compatible providers do not know of a request's headers, and refuse. */
const features = {
  conditions: ({ method, headers }: AwsRequest) =>
    !/GET|HEAD/.test(method) && ('if-match' in headers || 'if-none-match' in headers),
  tags: ({ headers }: AwsRequest) => 'x-amz-tagging' in headers || 'x-amz-tagging-directive' in headers,
  // A request without the header counts as STANDARD, so only another class, such as GLACIER, makes
  // this true.
  storageClasses: ({ headers }: AwsRequest) => (headers['x-amz-storage-class'] ?? 'STANDARD') !== 'STANDARD',
};

export type Feature = keyof typeof features;

export const usesAny = (lacking: readonly Feature[]) => (request: AwsRequest) =>
  request.service === 's3' && lacking.some((feature) => features[feature](request));

export const notImplemented: Fault = {
  status: 501,
  code: 'NotImplemented',
  message: 'A header you provided implies functionality that is not implemented',
};
