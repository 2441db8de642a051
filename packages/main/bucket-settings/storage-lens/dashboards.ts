/*
 * Lists, reads, writes and deletes Storage Lens dashboards through S3 Control. The public methods
 * of the class pass their work to `#ask`, which has `askS3Control` make a client for the Region
 * and find the account number. That client is destroyed when the work ends, so whatever needs it
 * must be awaited inside the callback. Changes go through `sendOrFind` together with a look at
 * AWS, which decides after a failed retry whether an earlier try had got through.
 */
import { isDeepStrictEqual } from 'node:util';
import type { S3Control, StorageLensConfiguration } from '@aws-sdk/client-s3-control';
import type {
  StorageLensDashboard,
  StorageLensPlace,
  StorageLensConfiguration as WindowConfiguration,
} from '@corvane/bridge/bucket-settings/storageLens.ts';
import type { StorageLensSpec } from '@corvane/bridge/bucket-settings/storageLensSpec.ts';
import { hasCode, isMissing } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';
import { askS3Control, type ControlServices } from '../s3-control/askS3Control.ts';
import { findUnknownPart } from './findUnknownPart.ts';
import { buildStorageLensConfiguration } from './storageLensConfig.ts';

export const features = 'Storage Lens dashboards';

/** One dashboard of an account. */
interface Address {
  ConfigId: string;
  AccountId: string;
}

/** The Storage Lens dashboards of the signed-in account, or of another one. */
export class Dashboards {
  readonly #services: ControlServices;
  readonly #place: StorageLensPlace;

  constructor(services: ControlServices, { region, accountId }: StorageLensPlace) {
    this.#services = services;
    // Takes over these two fields alone, so that nothing else in a request, such as a `bucketName`
    // that would change the Region, gets into the call in `#ask`.
    this.#place = { region, accountId };
  }

  list(): Promise<StorageLensDashboard[]> {
    return this.#ask(async (control, AccountId) => {
      // Paging ends if the same token comes back twice, where it would otherwise go round for
      // ever.
      const pages = control.paginateListStorageLensConfigurations({ AccountId }, { stopOnSameToken: true });
      const dashboards: StorageLensDashboard[] = [];
      for await (const { StorageLensConfigurationList = [] } of pages)
        for (const { Id = '', StorageLensArn, IsEnabled = false, HomeRegion } of StorageLensConfigurationList)
          dashboards.push({ id: Id, arn: StorageLensArn, isEnabled: IsEnabled, homeRegion: HomeRegion });
      return dashboards;
    });
  }

  /** All that AWS keeps of a dashboard. `unknownPart` names something that would be lost if it were written back. */
  read(ConfigId: string) {
    return this.#ask(async (control, AccountId) => {
      // Has to come before the read: it hooks into the client to keep the raw reply, with which
      // the parsed configuration is then compared.
      const tellUnknownPart = findUnknownPart(control);
      const configuration = await read(control, { ConfigId, AccountId });
      return { configuration, unknownPart: tellUnknownPart(configuration) };
    });
  }

  /** Puts another configuration in the place of all that a dashboard has. */
  replace(ConfigId: string, configuration: WindowConfiguration): Promise<void> {
    return this.#ask(async (control, AccountId) => {
      const address = { ConfigId, AccountId };
      // It comes from `read`.
      await write(control, address, configuration as StorageLensConfiguration, async () => {
        const found = await read(control, address);
        // Fields that only AWS has do not count as a difference, but each top-level field sent
        // must be there with an equal value. If `IsEnabled: false` was sent and `true` is found,
        // the change was not made. Where nothing is found, `null` equals no configuration, so the
        // failure stands.
        return isDeepStrictEqual(found, { ...found, ...configuration });
      });
    });
  }

  /** Makes a dashboard. AWS would let it replace another one of its name. */
  create(spec: StorageLensSpec): Promise<{ configuration: StorageLensConfiguration; homeRegion: string }> {
    return this.#ask(async (control, AccountId) => {
      const address = { ConfigId: spec.id, AccountId };
      // Serves twice: before the write it guards a dashboard of the same name, and after a lost
      // answer it tells that the new one was made. Being there is proof enough then, as the first
      // look found none.
      const isThere = () => exists(control, address);
      if (await isThere()) {
        const reason = `A Storage Lens configuration named "${spec.id}" already exists.`;
        throw codedError('ConfigurationAlreadyExists', reason);
      }
      // Asks the client, because the place may name no Region and the session's is then used.
      const homeRegion = await control.config.region();
      const configuration = buildStorageLensConfiguration(spec, AccountId, homeRegion);
      await write(control, address, configuration, isThere);
      return { configuration, homeRegion };
    });
  }

  delete(ConfigId: string): Promise<void> {
    return this.#ask(async (control, AccountId) => {
      const address = { ConfigId, AccountId };
      const isGone = async () => !(await exists(control, address));
      await sendOrFind(() => control.deleteStorageLensConfiguration(address), isGone);
    });
  }

  #ask<Answer>(work: (control: S3Control, AccountId: string) => Promise<Answer>): Promise<Answer> {
    return askS3Control(this.#services, { features, ...this.#place }, work);
  }
}

async function read(control: S3Control, address: Address): Promise<StorageLensConfiguration | null> {
  return (await control.getStorageLensConfiguration(address)).StorageLensConfiguration ?? null;
}

async function exists(control: S3Control, address: Address): Promise<boolean> {
  try {
    await read(control, address);
    return true;
  } catch (error) {
    // Only a clear answer that there is none counts as absence. Any other failure, such as a
    // denied read, is thrown on, or `create` would write over a dashboard that it could not see.
    if (isMissing(error) || hasCode(error, 'NoSuchConfiguration')) return false;
    throw error;
  }
}

async function write(
  control: S3Control,
  address: Address,
  StorageLensConfiguration: StorageLensConfiguration,
  isMade: () => Promise<boolean>,
): Promise<void> {
  await sendOrFind(
    () => control.putStorageLensConfiguration({ ...address, StorageLensConfiguration }),
    isMade,
  );
}
