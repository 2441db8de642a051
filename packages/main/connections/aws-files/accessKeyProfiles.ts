/*
 * Lists the profiles that have access keys in a folder's AWS files, and signs in with the keys of
 * one of them. The credentials file supplies the keys and the config file the Region, and the two
 * are joined by profile name. A file that cannot be read counts as empty for the list, but makes
 * the sign-in answer with a failure.
 */
import { join } from 'node:path';
import type { AwsProfile, awsProfileRequests } from '@corvane/bridge/connections/awsProfiles.ts';
import type { LoginCredentialsRequest, SignInResult } from '@corvane/bridge/connections/signIn.ts';
import type { InputOf, ReplyOf } from '@corvane/bridge/declare.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { type IniDocument, sectionName } from './ini.ts';
import { profileNameFromAwsConfigSection } from './profileNames.ts';
import { accessKeysOf, configSectionFor, readAwsFile } from './sharedFiles.ts';

/** Lists the profiles of a folder's AWS files that have access keys of their own. */
export function fetchAwsProfiles(folder: string): ReplyOf<typeof awsProfileRequests.fetchAwsProfiles> {
  const log = (text: string) => console.log(`[IPC fetchAwsProfiles] ${text}`);
  const read = (file: 'credentials' | 'config', content: string): IniDocument => {
    try {
      const document = readAwsFile(join(folder, file));
      if (document) log(`Read ${file} file: ${document.size} ${content} found`);
      else log(`${file === 'config' ? 'Config' : 'Credentials'} file does not exist`);
      return document ?? new Map();
    } catch (error) {
      console.error(`[IPC fetchAwsProfiles] Error reading ${file} file:`, error);
      return new Map();
    }
  };
  log('Fetching AWS profiles.');
  const credentials = read('credentials', 'profiles');
  const config = read('config', 'sections');
  const profiles = new Map<string, AwsProfile>();
  // Only this loop adds profiles. The one over the config file merely fills in the Region, so it
  // has to come second.
  for (const [profileName, section] of credentials) {
    if (!accessKeysOf(section)) continue;
    profiles.set(profileName, { profileName, hasCredentials: true });
    log(`Added profile from credentials: ${profileName}`);
  }
  // Several sections may lead to the same profile name, and the set has each name handled once.
  for (const name of new Set([...config.keys()].map(profileNameFromAwsConfigSection))) {
    const region = regionOf(config, name);
    if (!region) continue;
    const profile = profiles.get(name);
    if (profile) {
      // Changes the object that the map already holds, so the Region shows up in the reply without
      // another set.
      profile.region = region;
      log(`Added region ${region} to profile ${name}`);
    } else {
      log(`Profile ${name} found in config with region ${region}, but no credentials found`);
    }
  }
  log(`Found ${profiles.size} profiles with credentials: ${[...profiles.keys()].join(', ')}`);
  return { success: true, profiles: [...profiles.values()] };
}

/** Signs in with the access keys that a profile has in a folder's AWS files. */
export async function loginWithAwsProfile(
  folder: string,
  request: InputOf<typeof awsProfileRequests.loginWithAwsProfile>,
  signIn: (request: LoginCredentialsRequest) => Promise<SignInResult>,
): Promise<SignInResult> {
  // A missing name becomes an empty text and is refused below. The length is checked after
  // trimming, so 128 characters pass and 129 do not.
  const profileName = String(request.profileName ?? '').trim();
  if (!profileName || profileName.length > 128 || /[\r\n\0]/.test(profileName))
    return { success: false, error: 'Invalid AWS profile name.' };
  try {
    const credentials = readAwsFile(join(folder, 'credentials'));
    const config = readAwsFile(join(folder, 'config'));
    // Section names are stored with each run of white space as one space, so the requested name
    // has to be brought into that form before the lookup.
    const keys = accessKeysOf(credentials?.get(sectionName(profileName)));
    if (!keys)
      return {
        success: false,
        error: `Profile "${profileName}" requires reauthentication or is not a static-key profile.`,
      };
    // An empty Region counts as none at each stage: the request comes first, then the config file,
    // then the fixed default.
    const regionType = request.region || (config && regionOf(config, profileName)) || 'us-east-1';
    // Without the await, a rejected sign-in would pass by the catch below and reach the caller as
    // an error instead of a failure reply.
    return await signIn({ ...keys, regionType, profileName });
  } catch (error) {
    console.error('[IPC loginWithAwsProfile] Failed:', error);
    return { success: false, error: messageOf(error) || 'Unable to activate AWS profile.' };
  }
}

/** The Region that the AWS tools use for a profile, or that of a section which has its bare name. */
function regionOf(config: IniDocument, profileName: string): string | undefined {
  return configSectionFor({ config }, profileName)?.region || config.get(sectionName(profileName))?.region;
}
