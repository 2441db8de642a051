/*
 * Checks a request for an upload from the web step by step and returns the first fault as text for
 * the user, so later checks can rely on earlier ones; nothing is fetched here.
 */
import { validateHeaderName, validateHeaderValue } from 'node:http';
import { isShortened } from '@corvane/bridge/transfers/shownAddress.ts';
import type { StartUrlUploadRequest } from '@corvane/bridge/transfers/uploads.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { faultOfKey } from '../uploads/session/uploadPlan.ts';

/** Why an upload from the web cannot be begun like this, for the user; undefined when it can. */
export function faultOfUrlRequest(request: StartUrlUploadRequest): string | undefined {
  const { bucketName, s3Key, url, headers = {} } = request;
  // The declared types are not relied on: a value that is no string, or only blanks, counts as
  // missing.
  const isGiven = (text: unknown) => typeof text === 'string' && text.trim() !== '';
  if (![bucketName, s3Key, url].every(isGiven)) return 'bucketName, s3Key, and url are required.';
  const protocol = URL.parse(url)?.protocol;
  if (!protocol) return 'Invalid URL.';
  if (!['http:', 'https:'].includes(protocol)) return 'Only http and https URLs are supported.';
  if (isShortened(url)) return 'This is the shortened form of a link. Paste the whole link.';
  return faultOfHeaders(headers) ?? faultOfKey(s3Key);
}

function faultOfHeaders(headers: unknown): string | undefined {
  if (!isRecord(headers)) return 'The request headers are not a list of names and values.';
  try {
    // Node's validators throw, so the first bad header ends the loop and its message becomes the
    // result.
    for (const [name, value] of Object.entries(headers)) {
      validateHeaderName(name);
      validateHeaderValue(name, value as string);
    }
    return undefined;
  } catch (error) {
    // The error tells the header's name, never its value.
    return messageOf(error);
  }
}
