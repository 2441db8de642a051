/*
 * Checks a new profile and writes its keys into the credentials file and its Region, if it has
 * one, into the config file. No file or folder is touched before all values have passed the check.
 * The credentials file is finished before the config file is read, and an error in either ends in
 * a failure reply.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { awsProfileRequests, NewAwsProfile } from '@corvane/bridge/connections/awsProfiles.ts';
import type { ReplyOf } from '@corvane/bridge/declare.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { type SectionValues, setIniValues } from './editIni.ts';
import { formatAwsConfigProfileSection, validateAwsProfileName } from './profileNames.ts';
import { readFileToChange, replaceFiles } from './replaceFiles.ts';

type Reply = ReplyOf<typeof awsProfileRequests.createAwsProfile>;

/** Writes a profile with access keys into the AWS files of a folder, in place of one that has its name. */
export function createAwsProfile(folder: string, profile: NewAwsProfile): Reply {
  const { profileName, accessKey, secretKey, region, sessionToken } = profile;
  const error = problemWith(profile);
  if (error) return { success: false, error };
  const log = (text: string) => console.log(`[IPC createAwsProfile] ${text}`);
  log(`Attempting to create profile: ${profileName} for region: ${region}`);
  try {
    mkdirSync(folder, { recursive: true });
    const credentials = join(folder, 'credentials');
    // Other keys of an existing section are dropped, so a session token from earlier keys cannot
    // stay beside new ones that have none. Comments and blank lines remain.
    changeSections(credentials, [profileName], {
      values: {
        aws_access_key_id: accessKey,
        aws_secret_access_key: secretKey,
        ...(sessionToken && { aws_session_token: sessionToken }),
      },
      separator: '=',
      keepOthers: false,
    });
    log(`Updated credentials file: ${credentials}`);
    // A Region of nothing but white space counts as none, and the config file is then left as it
    // is.
    if (region?.trim()) {
      const config = join(folder, 'config');
      // The first header is the one written when no section matches. The others find a section
      // that the user wrote with or without quotes, so that it is changed in place and not
      // doubled.
      const headers = [
        formatAwsConfigProfileSection(profileName),
        `profile ${profileName}`,
        `profile "${profileName}"`,
      ];
      // Unlike in the credentials file, the other keys stay, as a config section may hold settings
      // that this form knows nothing of.
      changeSections(config, headers, { values: { region }, separator: ' = ', keepOthers: true });
      log(`Updated config file: ${config} with region for profile ${profileName}`);
    }
    return { success: true };
  } catch (error) {
    console.error(`[IPC createAwsProfile] Error creating profile ${profileName}:`, error);
    return {
      success: false,
      error: messageOf(error) || 'Unknown error writing profile.',
      code: extractAwsErrorCode(error),
    };
  }
}

/** Why a profile cannot be written, in a sentence for the user. */
function problemWith({
  profileName,
  accessKey,
  secretKey,
  region,
  sessionToken,
}: NewAwsProfile): string | undefined {
  const name = validateAwsProfileName(profileName);
  if (!name.valid) return name.error;
  // A line break would let a value bring lines of its own into the files, and with them commands that AWS tools run.
  const isOneLine = (value: unknown) => typeof value === 'string' && !/[\p{Cc}\p{Zl}\p{Zp}]/u.test(value);
  // Has to come before the trim calls below, as it also refuses keys that are not strings. A
  // Region or token that is absent passes as an empty text.
  if (![accessKey, secretKey, region ?? '', sessionToken ?? ''].every(isOneLine))
    return 'Access key, secret key, session token and Region must not contain line breaks or other control characters.';
  return accessKey.trim() && secretKey.trim() ? undefined : 'Access key and secret key are required.';
}

/**
 * Reads, edits and replaces a single file. Where there is no text yet, editing starts from an
 * empty one, and the result is just the new header with its values.
 */
function changeSections(path: string, names: string[], change: SectionValues): void {
  const file = readFileToChange(path);
  replaceFiles([{ ...file, newText: setIniValues(file.text ?? '', names, change) }], 'creating');
}
