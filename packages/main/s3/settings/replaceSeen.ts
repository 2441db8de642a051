import { httpStatusOf } from '../../errors/awsErrors.ts';
import { inTurn } from './inTurn.ts';
import { mustReplace } from './mustReplace.ts';
import { type Replacement, replaceSetting, type SettingsClient } from './replaceSetting.ts';

/** A setting of a bucket that S3 can only replace as a whole. */
export interface WholeSetting<Found, Other = Found> {
  /** From `holdClient`, or `askS3Control`. */
  client: () => SettingsClient;
  bucketName: string;
  /** For the user, as in "CORS rules". Changes of what has the same name wait for each other. */
  name: string;
  read: () => Promise<Found>;
  /** The command that puts something else in the place of what was found. */
  write: (wanted: Other, found: Found) => Replacement;
  isSame: (found: Found, other: Other) => boolean;
}

/**
 * Gives a bucket another setting in the place of the one that the user has seen. What others have made of it since stays, and
 * the change fails with "SettingsChanged".
 */
export async function replaceSeen<Found, Other>(
  { client, bucketName, name, read, write, isSame }: WholeSetting<Found, Other>,
  choose: (found: Found) => { seen: Other; wanted: Other },
): Promise<void> {
  await inTurn(name, { bucketName }, async () => {
    const before = await read();
    const change = choose(before);
    const mustWrite = (found: Found) => mustReplace(name, { found, ...change }, isSame);
    if (!mustWrite(before)) return;

    const look = async () => mustWrite(await read());
    const isMade = async () => !(await look());
    try {
      await replaceSetting(client, write(change.wanted, before), { look, isMade, told: name });
    } catch (error) {
      // What was to go may have gone by itself.
      if (httpStatusOf(error) !== 404 || !(await isMade())) throw error;
    }
  });
}
