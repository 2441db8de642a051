import type { Shell } from '@corvane/shell';
import type {
  DriveKeys,
  NetworkSettings,
  S3ClientManager,
  SignedIn,
  SignIn,
} from '../../connections/index.ts';
import type { Transfers } from '../../transfers/index.ts';
import type { Workbench } from '../../workbench/index.ts';
import type { FoundRclone } from '../rclone/findRclone.ts';

/** What drives work with. */
export interface DriveServices extends SignedIn {
  shell: Pick<Shell, 'userDataFolder'>;
  clients: SignedIn['clients'] &
    Pick<S3ClientManager, 'findRegionOf' | 'getCredentials' | 'getEndpointConfig'>;
  identity: SignedIn['identity'] & Pick<SignIn['identity'], 'getIdentity'>;
  network: Pick<NetworkSettings, 'networkOptionsSnapshot'>;
  transfers: { uploads: Pick<Transfers['uploads'], 'uploadOverseen'> };
  workbench: Workbench;
  findRclone(): Promise<FoundRclone | undefined>;
  /** The keys of who is signed in. The message of a refusal is for the user. */
  resolveKeys(): Promise<DriveKeys>;
}
