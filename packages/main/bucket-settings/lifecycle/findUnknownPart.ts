import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import type { Pluggable } from '@smithy/types';
import { lookAtReply } from '../../s3/settings/refuseReply.ts';

/** All that the client reads of a rule, and can send back. */
const knownParts = new Set(
  `Rule ID Status Prefix Filter And Tag Key Value ObjectSizeGreaterThan ObjectSizeLessThan Transition Expiration
  Days Date StorageClass ExpiredObjectDeleteMarker NoncurrentVersionTransition NoncurrentVersionExpiration
  NoncurrentDays NewerNoncurrentVersions AbortIncompleteMultipartUpload DaysAfterInitiation`.split(/\s+/),
);

/** Tells of something in a bucket's rules that only its server knows, and that would be gone once they are written back. */
export function findUnknownPart<Input extends object, Output extends object>(
  tell: (name: string) => void,
): Pluggable<Input, Output> {
  return lookAtReply(async (response) => {
    const body = await buffer(response.body);
    const [rules = ''] = /<Rule>.*<\/Rule>/s.exec(body.toString()) ?? [];
    const unknown = rules.matchAll(/<(\w+)/g).find(([, name = '']) => !knownParts.has(name));
    if (unknown?.[1]) tell(unknown[1]);
    response.body = Readable.from(body);
  });
}
