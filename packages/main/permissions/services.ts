import type { NetworkSettings, S3ClientManager, Session, SignedIn } from '../connections/index.ts';
import type { AwsCliLogins } from '../sign-in/index.ts';

/** What the rights of buckets need of the program. */
export interface PermissionsServices extends SignedIn {
  session: Readonly<Session>;
  clients: S3ClientManager;
  network: Pick<NetworkSettings, 'awsClientNetworkConfig'>;
  cliLogins: Pick<AwsCliLogins, 'createCliCredentialProvider'>;
}
