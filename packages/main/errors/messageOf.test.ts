/*
 * Checks what users get to read in place of the words that the runtime and the AWS SDK have for
 * developers. A row gives the whole text expected, so a leftover of a prefix or hint fails it.
 */
import { expect, it } from 'vitest';
import { messageOf } from './messageOf.ts';

/**
 * An AggregateError made of these has no message of its own, so both texts are joined with a
 * semicolon.
 */
const refused = ['127.0.0.1', '::1'].map((host) => new Error(`connect ECONNREFUSED ${host}:9000`));
const advice = '; if the root CA is installed locally, try running Node.js with --use-system-ca';
const sdk = '@smithy/node-http-handler - ';
/**
 * Its pattern is tied to the start of the text, so the prefix must be taken off first. The digits
 * before the last three zeros are the seconds: 10000 gives 10.
 */
const unconnected =
  'the request socket did not establish a connection with the server within the configured timeout of 10000 ms.';
const late = 'a request has exceeded the configured 30000 ms requestTimeout.';
const hint =
  'Deserialization error: to see the raw response, inspect the hidden field {error}.$response on this object.';

it.each([
  [new Error('No.'), 'No.'],
  ['thrown as it is', 'thrown as it is'],
  [new AggregateError(refused), 'connect ECONNREFUSED 127.0.0.1:9000; connect ECONNREFUSED ::1:9000'],
  [new Error(`self-signed certificate${advice}`), 'self-signed certificate'],
  [new Error(`${sdk}[ERROR] ${late}`), 'The server did not answer within 30 seconds.'],
  [new Error(`${sdk}${unconnected}`), 'The server could not be reached within 10 seconds.'],
  [new Error('socket hang up'), 'The connection to the server broke off.'],
  [
    new Error("ENOSPC: no space left on device, mkdir '/home/ada/new'"),
    'The disk with /home/ada/new is full. Free some space, then try again.',
  ],
  [
    new Error('ENOSPC: no space left on device, write'),
    'The disk of this computer is full. Free some space, then try again.',
  ],
  [new Error('UnknownError'), ''],
  [
    Object.assign(new Error('UnknownError'), { Code: 'NoSuchBucket' }),
    'The server answered with the error NoSuchBucket.',
  ],
  [new Error(`Unexpected token\n  ${hint}`), 'Unexpected token'],
])('says what a failure is about: %s', (error, message) => {
  expect(messageOf(error)).toBe(message);
});
