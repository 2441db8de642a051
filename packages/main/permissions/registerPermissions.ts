import type { RequestRegistry } from '@corvane/shell';
import type { NetworkSettings, S3ClientManager, Session, SignedIn } from '../connections/index.ts';
import type { AwsCliLogins } from '../sign-in/index.ts';

export interface PermissionsServices extends SignedIn {
  session: Readonly<Session>;
  clients: S3ClientManager;
  network: Pick<NetworkSettings, 'awsClientNetworkConfig'>;
  cliLogins: Pick<AwsCliLogins, 'createCliCredentialProvider'>;
}

export function registerPermissions(_requests: RequestRegistry, _services: PermissionsServices): void {}
