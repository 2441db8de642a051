import type { AwsCredentialIdentity } from '@aws-sdk/types';
import type { NetworkSettings } from '../network/networkSettings.ts';
import type { SignedIn } from '../session/heldClient.ts';
import type { Session } from '../session/session.ts';
import type { CliLogins } from '../session/signInServices.ts';
import { resolveSigningCredentials } from './signingCredentials.ts';

/** What speaks to AWS services other than S3. */
export interface AwsServices extends SignedIn {
  session: Readonly<Session>;
  network: Pick<NetworkSettings, 'awsClientNetworkConfig'>;
  cliLogins: Pick<CliLogins, 'createCliCredentialProvider'>;
}

type ClientSettings = ReturnType<NetworkSettings['awsClientNetworkConfig']> & {
  region: string;
  credentials: AwsCredentialIdentity;
};

/**
 * The settings for a client of another AWS service than S3, which signs as the session does. Not for a session at a server
 * of the user's own: AWS must never get the keys for that.
 */
export async function awsClientSettings({
  session,
  network,
  cliLogins,
}: Omit<AwsServices, keyof SignedIn>): Promise<ClientSettings> {
  const { region, ...credentials } = await resolveSigningCredentials({
    current: session.currentCredentials,
    authMode: session.activeAuthMode,
    region: session.currentRegion || 'us-east-1',
    getCliCredentialProvider: (name) => cliLogins.createCliCredentialProvider(name),
  });
  return { region, credentials, ...network.awsClientNetworkConfig() };
}
