import type { LoginCredentialsRequest } from '@corvane/bridge/connections/signIn.ts';

/**
 * The sign-in with the keys and the Region that the environment gives to every AWS tool; nothing without keys.
 * Its endpoint stays there, where every AWS client looks for it.
 */
export function environmentKeys(env: NodeJS.ProcessEnv, profileName: string): LoginCredentialsRequest | null {
  const { AWS_ACCESS_KEY_ID: accessKeyId, AWS_SECRET_ACCESS_KEY: secretAccessKey } = env;
  if (!accessKeyId || !secretAccessKey) return null;
  return {
    accessKeyId,
    secretAccessKey,
    sessionToken: env.AWS_SESSION_TOKEN,
    regionType: env.AWS_REGION || env.AWS_DEFAULT_REGION || 'us-east-1',
    profileName,
  };
}
