import { expect, test } from 'vitest';
import { obstacleOf } from './obstacleOf.ts';

// The codes and messages as S3, its client and Node.js really give them.
test.each([
  ['AccessDenied', 'Access denied. You do not have permission to list objects in this bucket.', 'permission'],
  ['Unknown', 'Access Denied', 'permission'],
  [
    'AccessDenied',
    'User: arn:aws:iam::123456789012:user/kim is not authorized to perform: s3:PutBucketPolicy on resource: "arn:aws:s3:::photos" because public policies are prevented by the BlockPublicPolicy setting in S3 Block Public Access.',
    'publicAccess',
  ],
  [
    'AccessDenied',
    'User: arn:aws:iam::123456789012:user/kim is not authorized to perform: s3:PutObjectAcl on resource: "arn:aws:s3:::photos/a" because public access control lists (ACLs) are blocked by the BlockPublicAcls block public access setting.',
    'publicAccess',
  ],
  [undefined, 'access-denied', 'permission'],
  ['ExpiredToken', 'The provided token has expired.', 'session'],
  ['CredentialsExpired', 'AWS credentials have expired. Please re-authenticate.', 'session'],
  ['InvalidAccessKeyId', 'The AWS Access Key Id you provided does not exist in our records.', 'session'],
  ['SignatureDoesNotMatch', 'The request signature we calculated does not match.', 'session'],
  [
    'RequestTimeTooSkewed',
    'The difference between the request time and the current time is too large.',
    'clock',
  ],
  ['AuthorizationHeaderMalformed', "the region 'us-east-1' is wrong; expecting 'eu-central-1'", 'region'],
  ['AuthorizationHeaderMalformed', 'a non-empty Access Key (AKID) must be provided', 'session'],
  ['PermanentRedirect', 'The bucket must be addressed using the specified endpoint.', 'region'],
  ['ECONNREFUSED', 'connect ECONNREFUSED 127.0.0.1:1', 'unreachable'],
  ['ENOTFOUND', 'getaddrinfo ENOTFOUND nosuch.invalid', 'unreachable'],
  ['ECONNRESET', 'socket hang up', 'unreachable'],
  ['TimeoutError', 'Connection timed out after 1000 ms', 'unreachable'],
  ['DEPTH_ZERO_SELF_SIGNED_CERT', 'self-signed certificate', 'certificate'],
  ['UNABLE_TO_VERIFY_LEAF_SIGNATURE', 'unable to verify the first certificate', 'certificate'],
  ['CERT_HAS_EXPIRED', 'certificate has expired', 'certificate'],
  ['EPROTO', 'write EPROTO: wrong version number', 'certificate'],
  ['NoSuchBucket', 'The bucket "photos" does not exist.', 'bucket'],
  ['InvalidBucketName', 'Transfer Acceleration is not supported for names containing dots', 'unknown'],
  ['SlowDown', 'Please reduce your request rate.', 'busy'],
  ['HTTP_403', 'Unknown error listing objects.', 'permission'],
  ['HTTP_502', 'Unknown error listing objects.', 'busy'],
  ['HTTP_501', 'Unknown error listing objects.', 'unknown'],
  [undefined, 'The local index changed while paging; return to the first page and retry', 'unknown'],
])('%s (%s): %s', (code, message, obstacle) => expect(obstacleOf({ code, message })).toBe(obstacle));
