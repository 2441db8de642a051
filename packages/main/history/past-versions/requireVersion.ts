import type { VersionAddress } from '@corvane/bridge/bucket-settings/versions.ts';
import { isKey, requireInput } from '../../requests/inputs.ts';

const bucketNames = /^[a-z\d][\w.-]{1,254}$/i;
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is looked for.
const controlCharacters = /[\0-\x1f]/;

/** Fails unless a request names one version of an object. Without it, S3 would take the object as it is now. */
export function requireVersion({ bucketName, key, versionId }: VersionAddress): void {
  requireInput([bucketName, key, versionId].every(isKey), 'bucketName, key, and versionId are required');
  requireInput(bucketNames.test(bucketName), 'bucketName is invalid');
  requireInput(Buffer.byteLength(key) <= 1024, 'key is invalid');
  requireInput(versionId.length <= 1024 && !controlCharacters.test(versionId), 'versionId is invalid');
}
