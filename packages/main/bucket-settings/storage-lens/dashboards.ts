import { isDeepStrictEqual } from 'node:util';
import {
  DeleteStorageLensConfigurationCommand,
  GetStorageLensConfigurationCommand,
  PutStorageLensConfigurationCommand,
  paginateListStorageLensConfigurations,
  type S3ControlClient,
  type StorageLensConfiguration,
} from '@aws-sdk/client-s3-control';
import type {
  StorageLensDashboard,
  StorageLensPlace,
  StorageLensConfiguration as WindowConfiguration,
} from '@corvane/bridge/bucket-settings/storageLens.ts';
import type { StorageLensSpec } from '@corvane/bridge/bucket-settings/storageLensSpec.ts';
import type { AwsServices } from '../../connections/index.ts';
import { hasCode, isMissing } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';
import { askS3Control } from '../s3-control/askS3Control.ts';
import { findUnknownPart } from './findUnknownPart.ts';
import { buildStorageLensConfiguration } from './storageLensConfig.ts';

interface Account {
  client: S3ControlClient;
  AccountId: string;
}

/** The account's Storage Lens dashboards, as the session sees them from one Region. */
export class Dashboards {
  readonly #services: AwsServices;
  readonly #place: StorageLensPlace;

  constructor(services: AwsServices, { region, accountId }: StorageLensPlace) {
    this.#services = services;
    this.#place = { region, accountId };
  }

  list(): Promise<StorageLensDashboard[]> {
    return this.#ask(async ({ client, AccountId }) => {
      const dashboards: StorageLensDashboard[] = [];
      const pages = paginateListStorageLensConfigurations({ client, stopOnSameToken: true }, { AccountId });
      for await (const { StorageLensConfigurationList = [] } of pages)
        for (const { Id = '', StorageLensArn, IsEnabled = false, HomeRegion } of StorageLensConfigurationList)
          dashboards.push({ id: Id, arn: StorageLensArn, isEnabled: IsEnabled, homeRegion: HomeRegion });
      return dashboards;
    });
  }

  read(id: string): ReturnType<typeof readConfiguration> {
    return this.#ask((account) => readConfiguration(account, id));
  }

  /** Puts another configuration in the place of all that the dashboard has. It comes from `read`. */
  replace(id: string, configuration: WindowConfiguration): Promise<void> {
    return this.#ask((account) =>
      writeConfiguration(account, id, configuration as StorageLensConfiguration, async () => {
        const found = (await readConfiguration(account, id)).configuration;
        return isDeepStrictEqual(found, { ...found, ...configuration });
      }),
    );
  }

  /** Makes a dashboard. AWS would let it replace another one of its name. */
  create(spec: StorageLensSpec): Promise<{ configuration: StorageLensConfiguration; homeRegion: string }> {
    return this.#ask(async (account) => {
      const exists = () => hasConfiguration(account, spec.id);
      if (await exists()) {
        const reason = `A Storage Lens configuration named "${spec.id}" already exists.`;
        throw codedError('ConfigurationAlreadyExists', reason);
      }
      const homeRegion = await account.client.config.region();
      const configuration = buildStorageLensConfiguration(spec, account.AccountId, homeRegion);
      await writeConfiguration(account, spec.id, configuration, exists);
      return { configuration, homeRegion };
    });
  }

  delete(id: string): Promise<void> {
    return this.#ask(async (account) => {
      const { client, AccountId } = account;
      const remove = new DeleteStorageLensConfigurationCommand({ ConfigId: id, AccountId });
      await sendOrFind(
        () => client.send(remove),
        async () => !(await hasConfiguration(account, id)),
      );
    });
  }

  #ask<Answer>(work: (account: Account) => Promise<Answer>): Promise<Answer> {
    const call = { features: 'Storage Lens dashboards', ...this.#place };
    return askS3Control(this.#services, call, (client, AccountId) => work({ client, AccountId }));
  }
}

async function readConfiguration({ client, AccountId }: Account, id: string) {
  const get = new GetStorageLensConfigurationCommand({ ConfigId: id, AccountId });
  const tellUnknownPart = findUnknownPart(get);
  const { StorageLensConfiguration: configuration = null } = await client.send(get);
  return { configuration, unknownPart: tellUnknownPart(configuration) };
}

async function hasConfiguration(account: Account, id: string): Promise<boolean> {
  try {
    await readConfiguration(account, id);
    return true;
  } catch (error) {
    if (isMissing(error) || hasCode(error, 'NoSuchConfiguration')) return false;
    throw error;
  }
}

async function writeConfiguration(
  { client, AccountId }: Account,
  id: string,
  configuration: StorageLensConfiguration,
  isMade: () => Promise<boolean>,
): Promise<void> {
  const put = new PutStorageLensConfigurationCommand({
    ConfigId: id,
    AccountId,
    StorageLensConfiguration: configuration,
  });
  await sendOrFind(() => client.send(put), isMade);
}
