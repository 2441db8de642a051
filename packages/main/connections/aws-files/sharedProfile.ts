import type { STSClientConfig } from '@aws-sdk/client-sts';
import { fromIni } from '@aws-sdk/credential-providers';
import type { AwsCredentialIdentityProvider } from '@aws-sdk/types';
import { inspectAwsProfile } from './inspectProfile.ts';
import { executableOf } from './profileSteps.ts';
import { accessKeysOf, loadAwsSharedFiles, mergedProfile } from './sharedFiles.ts';

export interface SharedProfileOptions {
  /** Network settings for the requests that the resolving itself makes, such as to STS. */
  clientConfig?: Pick<STSClientConfig, 'requestHandler'> | undefined;
  /** Asks for the code of an MFA device. */
  mfaCodeProvider?: ((mfaSerial: string) => Promise<string>) | undefined;
  configFilepath?: string | undefined;
  /** The credentials file. */
  filepath?: string | undefined;
  /**
   * Unless false the files are read anew. The AWS clients would keep what they read first for the whole run, and
   * know nothing of a profile that the user makes or changes later.
   */
  ignoreCache?: boolean | undefined;
}

/** The one way from a profile of the user's AWS files to the keys that sign requests. */
export function createSharedProfileCredentialProvider(
  profileName: string,
  options: SharedProfileOptions = {},
): AwsCredentialIdentityProvider {
  const { clientConfig, mfaCodeProvider, configFilepath, filepath, ignoreCache = true } = options;
  const resolve = fromIni({
    profile: profileName,
    ignoreCache,
    ...(clientConfig && Object.keys(clientConfig).length > 0 && { clientConfig }),
    ...(mfaCodeProvider && { mfaCodeProvider }),
    ...(configFilepath && { configFilepath }),
    ...(filepath && { filepath }),
  });
  const provider: AwsCredentialIdentityProvider = (caller) => resolve(caller).catch(rejectWithoutCommand);
  if (!profileName.includes(' ')) return provider;
  // The AWS clients overlook a profile whose name has a space, though the AWS CLI knows it.
  return async (caller) => {
    const files = loadAwsSharedFiles({ configPath: configFilepath, credentialsPath: filepath });
    const hasKeys = inspectAwsProfile(files, profileName).kind.startsWith('static-');
    return (hasKeys && accessKeysOf(mergedProfile(files, profileName))) || provider(caller);
  };
}

/** An external command that fails is quoted whole in the error, with the secrets that its arguments may hold. */
function rejectWithoutCommand(error: Error): never {
  const shorten = (text: string) => text.replace(/(?<=Command failed: )[^\n]+/, executableOf);
  throw Object.assign(error, { message: shorten(error.message), stack: shorten(error.stack ?? '') });
}
