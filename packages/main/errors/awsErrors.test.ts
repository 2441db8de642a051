/*
 * Checks, table by table, how thrown values of many shapes are reduced to one code, judged worth
 * repeating or not, and sorted by what they mean. The rows are plain objects or errors that carry
 * just the fields under test, so no client or server takes part. In the last table a row names all
 * the predicates that hold for it, so one that wrongly says yes fails the row as well.
 */
import { describe, expect, it } from 'vitest';
import {
  extractAwsErrorCode,
  isAccessDenied,
  isFailedCondition,
  isMissing,
  isOffline,
  isPreconditionFailedError,
  isTransientTransferError,
  refusesCondition,
} from './awsErrors.ts';

const status = (httpStatusCode: number) => ({ $metadata: { httpStatusCode } });
const failure = (message: string, fields: object = {}) => Object.assign(new Error(message), fields);

// `Code` goes before `code`, and that before `name`. The status steps in only where these give
// nothing or a placeholder: "Unknown" with 502 becomes HTTP_502, while "Error" without a status
// stays as it is.
it.each([
  [{ Code: 'NoSuchKey', code: 'X' }, 'NoSuchKey'],
  [{ code: 'ECONNRESET', name: 'Error' }, 'ECONNRESET'],
  [{ name: 'TimeoutError' }, 'TimeoutError'],
  [status(403), 'HTTP_403'],
  [{ name: 'Unknown', ...status(502) }, 'HTTP_502'],
  [failure('No XML', status(429)), 'HTTP_429'],
  [new Error('No network'), 'Error'],
  [{}, 'UnknownError'],
  [null, 'UnknownError'],
  ['text', 'UnknownError'],
])('reads the code of %j', (error, code) => {
  expect(extractAwsErrorCode(error)).toBe(code);
});

describe('a failure that may pass', () => {
  // A status of 600 is outside the server errors but still counts as an answer, so the message is
  // not searched. The same keeps "network-admin" in a refusal from passing for trouble with the
  // network.
  it.each<[string, unknown, boolean]>([
    ['nothing', undefined, false],
    ['a stop, whatever else it says', { name: 'AbortError', code: 'ECONNRESET' }, false],
    ['too many requests', status(429), true],
    ['a server error', { code: 'Strange', ...status(599) }, true],
    ['no status of HTTP', status(600), false],
    ['a refusal', { name: 'AccessDenied', ...status(403) }, false],
    ['a broken connection', { name: 'Error', code: 'ECONNRESET' }, true],
    ['no way to the server', { code: 'EHOSTUNREACH' }, true],
    ["a service's own code", { name: 'Error', Code: 'SlowDown' }, true],
    ['only the first code counts', { code: 'ENOENT', name: 'TimeoutError' }, false],
    ['a message', new Error('Socket Hang Up'), true],
    [
      "a user's name in the refusal",
      failure('User network-admin is not authorized', { name: 'AccessDenied', ...status(403) }),
      false,
    ],
    ['an ordinary error', new TypeError('x is not a function'), false],
  ])('%s', (_, error, isTransient) => {
    expect(isTransientTransferError(error)).toBe(isTransient);
  });
});

it.each<[object, ((error: unknown) => boolean)[]]>([
  [status(404), [isMissing]],
  [{ Code: 'NoSuchKey' }, [isMissing]],
  [status(403), [isAccessDenied]],
  [{ name: 'SignatureDoesNotMatch', ...status(403) }, []],
  [status(412), [isPreconditionFailedError, isFailedCondition]],
  [{ name: 'ConditionalRequestConflict', ...status(409) }, [isFailedCondition]],
  [{ code: 'ENETDOWN' }, [isOffline]],
  [
    failure('Could not connect to the endpoint URL: "https://oidc.eu-west-1.amazonaws.com/token"'),
    [isOffline],
  ],
  [
    failure('the request socket did not establish a connection with the server within 10000 ms.', {
      name: 'TimeoutError',
    }),
    [isOffline],
  ],
  [{ name: 'NotImplemented', ...status(501) }, [refusesCondition]],
  [failure("Unsupported header 'if-none-match'", status(400)), [refusesCondition]],
])('knows what %j means', (error, meanings) => {
  const all = [
    isMissing,
    isAccessDenied,
    isPreconditionFailedError,
    isFailedCondition,
    refusesCondition,
    isOffline,
  ];
  // The filter keeps the order of `all`, so a row with several meanings has to list them in that
  // order.
  expect(all.filter((means) => means(error))).toEqual(meanings);
});
