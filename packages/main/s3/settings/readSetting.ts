import { hasCode, httpStatusOf } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';

/** A setting of a bucket or an object, and how to ask for it. */
interface ReadableSetting<Value> {
  /** For the user, such as "the bucket policy". */
  name: string;
  /** The code by which S3 says that there is none. */
  missing: string;
  /** `null` when the answer says that there is none; nothing when it does not show the setting. */
  get: () => Promise<Value | null | undefined>;
}

/** Nothing when the server says that there is none. */
export async function readSetting<Value>(setting: ReadableSetting<Value>): Promise<Value | undefined> {
  try {
    return (await expectAnswer(setting.name, setting.get)) ?? undefined;
  } catch (error) {
    if (hasCode(error, setting.missing)) return undefined;
    throw error;
  }
}

/**
 * Fails where something else comes than what was asked for: a proxy may answer with a web page, and a server that does not
 * know a setting with a list of objects. To the client, these are answers without anything in them.
 */
export async function expectAnswer<Value>(
  name: string,
  get: () => Promise<Value | undefined>,
): Promise<Value> {
  try {
    const found = await get();
    if (found !== undefined) return found;
  } catch (error) {
    // With status 200, the client could not read what came.
    if (httpStatusOf(error) !== 200) throw error;
  }
  throw otherAnswer(name);
}

/** The failure of a question that was answered with something else. */
export function otherAnswer(name: string): Error {
  return codedError('InvalidResponse', `The server did not answer with ${name}.`);
}
