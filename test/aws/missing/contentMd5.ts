import { createHash } from 'node:crypto';
import type { Body } from '../line.ts';
import type { AwsRequest } from '../request.ts';

/** What arrives is not what was sent. */
export class WrongDigest extends Error {}

/** What S3 answers then. */
export const badDigest = {
  status: 400,
  code: 'BadDigest',
  message: 'The Content-MD5 you specified did not match what we received.',
};

/** Passes a body on, and fails before its end when its MD5 is not the one in the request's head: moto overlooks that. */
export async function* checkMd5(body: Body, { headers }: AwsRequest): AsyncGenerator<Uint8Array> {
  const hash = createHash('md5');
  let held: Uint8Array | undefined;
  for await (const chunk of body) {
    hash.update(chunk);
    if (held) yield held;
    held = chunk;
  }
  if (hash.digest('base64') !== headers['content-md5']) throw new WrongDigest();
  if (held) yield held;
}
