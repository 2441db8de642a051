/*
 * Checks how explainLastError turns messages of the sign-in dialogs into checks. The table gives
 * each message with nothing examined and expects one failure with the right cause, which also
 * guards the order of the patterns. The other tests cover when an earlier check makes the
 * explanation needless, and when a message is too vague for one.
 */
import type { AuthCheck } from '@corvane/bridge/sign-in/authDoctor.ts';
import { expect, test } from 'vitest';
import { explainLastError } from './lastError.ts';

/**
 * An empty list means that the message was left to the other checks.
 */
const causeOf = (message: string, examined: AuthCheck[] = []) =>
  explainLastError(message, examined).map(({ status, summary }) => `${status}: ${summary}`);

// As the sign-in dialogs show them.
test.each([
  ['The AWS Access Key Id you provided does not exist in our records.', /access key is unknown/],
  ['The security token included in the request is invalid.', /access key is unknown/],
  ['Forbidden: No such key: GK31c2f218a2e44f485b94239e', /access key is unknown/],
  ['The provided token is malformed or otherwise invalid.', /session token does not belong/],
  ['The provided token has expired.', /session has ended/],
  ['CLI session expired. Reauthenticate this profile.', /session has ended/],
  ['The difference between the request time and the current time is too large.', /clock of this computer/],
  [
    "The authorization header is malformed; the region 'us-east-1' is wrong; expecting 'eu-central-1'",
    /Region “eu-central-1”, not “us-east-1”/,
  ],
  ['The server cannot be reached: getaddrinfo ENOTFOUND nas.local', /name of the server cannot be found/],
  ['The server cannot be reached: connect ECONNREFUSED 127.0.0.1:9', /The server refuses the connection/],
  ['The server could not be reached within 10 seconds.', /no answer from the server/],
  [
    'Listing buckets timed out. Check the endpoint and network access, then retry.',
    /no answer from the server/,
  ],
  ['The certificate of the server is not trusted: self-signed certificate', /authority that this computer/],
  [
    'The certificate of the server is not trusted: certificate has expired',
    /certificate of the server has expired/,
  ],
  ['The server does not speak HTTPS at this endpoint. Check its port.', /does not speak HTTPS/],
  ['The server did not answer as S3 storage does (HTTP 200).', /not the address of an S3 API/],
  [
    'User: arn:aws:iam::123456789012:user/ada is not authorized to perform: s3:ListAllMyBuckets because no identity-based policy allows the s3:ListAllMyBuckets action',
    /Access is denied\. Not allowed by the IAM policies/,
  ],
])('explains “%s”', (message, cause) => {
  // The array with a single matcher also demands that there is exactly one check.
  expect(causeOf(message)).toEqual([expect.stringMatching(cause)]);
  expect(causeOf(message)[0]).toMatch(/^fail/);
});

test('leaves to the examination what that has found out', () => {
  const check = (id: string, status: AuthCheck['status'], summary = '') => ({
    id,
    label: '',
    status,
    summary,
  });
  const clock = 'Signature expired: 20260731T120000Z is now earlier than 20260731T122000Z';
  // “Signature expired” is about the clock. Once the clock has been measured, even with a pass,
  // its own check speaks for it.
  expect(causeOf(clock, [check('clock', 'pass')])).toEqual([]);
  // A skipped check has measured nothing, so the message still needs its explanation.
  expect(causeOf(clock, [check('clock', 'skipped')])).toHaveLength(1);
  const unreachable = 'The server cannot be reached: connect ETIMEDOUT 10.0.0.1:443';
  // The prefix “reach-” marks a check of the network, and only a failed one replaces the
  // explanation.
  expect(causeOf(unreachable, [check('reach-s3.amazonaws.com', 'fail')])).toEqual([]);
  expect(causeOf(unreachable, [check('reach-s3.amazonaws.com', 'pass')])).toHaveLength(1);
  const ended = 'The provided token has expired.';
  // Here the equal summary decides, not the id: the same sentence must not appear twice.
  expect(causeOf(ended, [check('identity', 'fail', 'The session has ended.')])).toEqual([]);
});

test('takes no vague message for a cause', () => {
  const vague = 'AWS reported that the active credentials are invalid or expired.';
  // The pattern for ended sessions passes over “expired” right after “invalid or”, so no cause is
  // found and the status is info, not fail.
  expect(causeOf(vague)).toEqual(['info: This message names no cause by itself.']);
  expect(explainLastError(undefined, [])).toEqual([]);
});
