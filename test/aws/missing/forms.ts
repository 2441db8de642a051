/*
 * Takes an upload by web form apart and checks it against its signed policy. readForm buffers only
 * up to the file's first byte and returns a generator that reads the rest from the same body.
 * Fields and size are thus known before the file has been read, and formFault judges by them
 * alone. It checks the signature first, then the key's token and expiry, and only then reads the
 * policy's conditions.
 */
import { createHmac } from 'node:crypto';
import type { AccessKey } from '../accessKeys.ts';
import { type AwsError, wrongRegion } from '../awsError.ts';
import type { Body } from '../line.ts';
import type { AwsRequest } from '../request.ts';

/** A file that a web page sends as a form, with what its fields say of it. */
export interface FormUpload {
  /** By their names in small letters, in which S3 does not tell them apart. */
  fields: Map<string, string>;
  /**
   * Worked out from the content length, not counted while reading.
   */
  size: number;
  file: AsyncGenerator<Uint8Array>;
}

/** Reads the fields of a form and hands on its file as it comes. The file has to be the last field, as S3 wants it. */
export async function readForm({ headers }: Pick<AwsRequest, 'headers'>, body: Body): Promise<FormUpload> {
  const boundary = /boundary="?([^";]+)/.exec(headers['content-type'] ?? '')?.[1] ?? '';
  // One iterator is advanced by hand here and then handed to takeFile; a for-await loop would
  // close it on leaving.
  const chunks = (async function* () {
    yield* body;
  })();
  let start = Buffer.alloc(0);
  let end = -1;
  while (end < 0) {
    const { value, done } = await chunks.next();
    if (done) throw Object.assign(new Error('The form has no file'), { code: 'CUT' });
    start = Buffer.concat([start, value]);
    // In latin1 each byte is one character, so the position found also fits the buffer. All that
    // has come so far is searched again, since a chunk may end in the middle of the header.
    const file = start.toString('latin1').search(/\r\nContent-Disposition: form-data; name="file"/i);
    end = file < 0 ? -1 : start.indexOf('\r\n\r\n', file);
  }
  // The file begins after the four bytes of the blank line.
  const headLength = end + 4;
  const fields = new Map<string, string>();
  // The last part is the file's own head. It is cut before its blank line, so the expression below
  // does not take it for a field.
  const parts = start.subarray(0, end).toString().split(`--${boundary}\r\n`);
  for (const part of parts) {
    const [, name, value] = /name="([^"]*)"[^\n]*(?:\r\n[^\r\n]+)*\r\n\r\n(.*)\r\n$/s.exec(part) ?? [];
    if (name && value !== undefined) fields.set(name.toLowerCase(), value);
  }
  // Takes off the head and the closing boundary: with boundary XX the latter has 10 bytes, so a
  // length of 1310 and a head of 300 leave a file of 1000. A field after the file would be counted
  // as part of it.
  const size = Number(headers['content-length']) - headLength - `\r\n--${boundary}--\r\n`.length;
  return { fields, size, file: takeFile(start.subarray(headLength), chunks, size) };
}

/**
 * Passes on as many bytes as the file has, but reads the body to its end, so that the closing
 * boundary is consumed as well. With size 5 and chunks of 4 and 11 bytes it gives 4, then 1, and
 * drops the other 10.
 */
async function* takeFile(first: Uint8Array, rest: AsyncGenerator<Uint8Array>, size: number) {
  let left = size;
  for (let chunk: Uint8Array | undefined = first; chunk; chunk = (await rest.next()).value || undefined) {
    if (left > 0) yield chunk.subarray(0, left);
    left -= chunk.length;
  }
}

/** These need no condition in the policy. */
const free = /^(x-amz-signature|file|policy|awsaccesskeyid|x-ignore-.*)$/;

/** What S3 has against a form: all that it says must be as the policy wants it, which a key of the account has signed. */
export function formFault(
  { fields, size }: Pick<FormUpload, 'fields' | 'size'>,
  { bucket, region }: { bucket: string; region: string | undefined },
  keys: readonly AccessKey[],
): AwsError | undefined {
  const field = (name: string) => fields.get(name) ?? '';
  // The credential reads key/day/region/s3/aws4_request; all after the key is the scope.
  const [accessKeyId, ...scope] = field('x-amz-credential').split('/');
  const refuse = (code: string, message: string, status = 403) => ({ status, code, message });
  const deny = (reason: string) => refuse('AccessDenied', `Invalid according to Policy: ${reason}`);
  if (!field('policy')) return refuse('AccessDenied', 'Access Denied');
  const key = keys.find((known) => known.accessKeyId === accessKeyId);
  if (!key)
    return refuse('InvalidAccessKeyId', 'The AWS Access Key Id you provided does not exist in our records.');
  const sign = (made: string | Buffer, text: string) => createHmac('sha256', made).update(text).digest();
  // Each digest is the key for the next step: the secret signs the day, that signs the region, and
  // so on. The last one signs the policy in base64, just as it was sent.
  const signature = sign(scope.reduce<string | Buffer>(sign, `AWS4${key.secretAccessKey}`), field('policy'));
  if (signature.toString('hex') !== field('x-amz-signature'))
    return refuse(
      'SignatureDoesNotMatch',
      'The request signature we calculated does not match the signature you provided.',
    );
  if (region && scope[1] !== region) return wrongRegion(scope[1] ?? '', region);
  // A key without a session token needs the field to be missing or empty.
  if ((key.sessionToken ?? '') !== field('x-amz-security-token'))
    return refuse('InvalidToken', 'The provided token is malformed or otherwise invalid.', 400);
  if (key.expiration && key.expiration <= new Date())
    return refuse('ExpiredToken', 'The provided token has expired.', 400);

  const policy = JSON.parse(Buffer.from(field('policy'), 'base64').toString());
  if (new Date(policy.expiration) <= new Date()) return deny('Policy expired.');
  const named = new Set<string>();
  // The bucket comes from the request, not from the form, so conditions on it test where the file
  // really goes. It goes into a copy, since the fields themselves are searched for extra ones
  // below.
  const values = new Map(fields).set('bucket', bucket);
  for (const condition of policy.conditions) {
    if (Array.isArray(condition) && condition[0] === 'content-length-range') {
      // Both limits are allowed: a range from 1 to 1000 refuses 0 and 1001 bytes but takes 1000.
      if (size < condition[1])
        return refuse('EntityTooSmall', 'Your proposed upload is smaller than the minimum allowed size', 400);
      if (size > condition[2])
        return refuse('EntityTooLarge', 'Your proposed upload exceeds the maximum allowed size', 400);
      continue;
    }
    // Conditions come in two forms: starts-with, $key, up/ loses the dollar sign of its name, and
    // an object with acl: private becomes eq, acl, private.
    const [kind, name, wanted]: string[] = Array.isArray(condition)
      ? [condition[0], condition[1].slice(1), condition[2]]
      : ['eq', ...Object.entries<string>(condition)[0]!];
    // A missing field counts as empty, which fits a starts-with condition that wants nothing in
    // particular.
    const value = values.get(name!.toLowerCase()) ?? '';
    named.add(name!.toLowerCase());
    if (kind === 'eq' ? value !== wanted : !value.startsWith(wanted!))
      return deny(`Policy Condition failed: ${JSON.stringify([kind, `$${name}`, wanted])}`);
  }
  // Each field must be named by a condition or be free of that need, so a form cannot add settings
  // that the policy does not mention.
  const extra = [...fields.keys()].find((name) => !named.has(name) && !free.test(name));
  return extra ? deny(`Extra input fields: ${extra}`) : undefined;
}
