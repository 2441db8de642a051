import { join } from 'node:path';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { CredentialBroker, type CredentialLease } from '../keys/credentialBroker.ts';
import { buildRcloneCryptEnvironment, type Crypt } from '../rclone/cryptOptions.ts';
import { baseRcloneEnvironment } from '../rclone/environment.ts';
import type { DriveEndpoint } from '../rclone/mountArgs.ts';
import { networkEnvironment } from '../rclone/networkEnvironment.ts';
import type { DriveServices } from './driveServices.ts';

/** What an rclone needs to speak to a bucket for who is signed in. */
export interface DriveJob {
  owner: Owner;
  /** What the user calls this sign-in. */
  label: string;
  region: string;
  endpoint: DriveEndpoint | null;
  lease: CredentialLease;
  env: Record<string, string>;
}

interface JobPlace {
  bucket: string;
  prefix: string;
  crypt: Crypt | undefined;
  rclonePath: string;
  /** The bucket's own unless given. */
  region?: string | undefined;
}

export const driveCacheRoot = (userDataFolder: string) => join(userDataFolder, 'virtual-drive-cache');

/** Who works through rclone, with keys that it asks for again and again. */
export class DriveJobs {
  readonly #services: DriveServices;
  readonly broker: CredentialBroker;

  constructor(services: DriveServices) {
    this.#services = services;
    this.broker = new CredentialBroker({
      currentIdentity: () => services.identity.currentOwner()?.identity ?? null,
      resolveKeys: () => services.resolveKeys(),
    });
  }

  /** Its lease is the caller's, to be released at the end. */
  async prepare({ bucket, prefix, crypt, rclonePath, region: given }: JobPlace): Promise<DriveJob> {
    const { clients, identity, network, shell } = this.#services;
    const owner = identity.currentOwner();
    const signedIn = identity.getIdentity();
    if (!owner || !signedIn) throw new Error('Sign in to use Virtual Drive');
    const endpoint = clients.getEndpointConfig();
    const region = given ?? (await clients.findRegionOf(bucket));
    const options = network.networkOptionsSnapshot({
      endpoint: endpoint?.endpoint,
      profileName: owner.profileName,
    });
    const connection = await networkEnvironment(
      options,
      endpoint?.endpoint,
      driveCacheRoot(shell.userDataFolder),
    );
    const lease = await this.broker.lease(signedIn.key, signedIn.label);
    try {
      const place = { bucket, prefix, region, endpoint };
      const env = {
        ...baseRcloneEnvironment(),
        ...connection,
        ...lease.env,
        // Makes and deletes folders as the program's own browser does. Earlier rclones than 1.64 pass it over.
        RCLONE_S3_DIRECTORY_MARKERS: 'true',
        ...(crypt && (await buildRcloneCryptEnvironment(rclonePath, crypt, place))),
      };
      return { owner, label: signedIn.label, region, endpoint, lease, env };
    } catch (error) {
      lease.release();
      throw error;
    }
  }
}
