import { hash } from 'node:crypto';
import { checkCondition, type ObjectPlace } from '../../../s3/writeOnCondition.ts';
import { knownAddress, sendDirectly } from './directRequests.ts';

const look = { method: 'HEAD', sha256: hash('sha256', '') } as const;

/** Fails as S3 does when there is an object at the place. Mostly there is none, which takes little work to find out. */
export async function checkFreeDirectly(place: ObjectPlace, abortSignal: AbortSignal): Promise<void> {
  const { client, bucketName, key } = place;
  const address = knownAddress(client, bucketName);
  const response =
    address && (await sendDirectly(client, address, { ...look, key }, abortSignal).catch(() => undefined));
  if (response?.statusCode !== 404) await checkCondition(place, { IfNoneMatch: '*' });
}
