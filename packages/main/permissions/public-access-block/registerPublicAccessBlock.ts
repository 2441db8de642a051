import {
  DeletePublicAccessBlockCommand,
  GetPublicAccessBlockCommand,
  PutPublicAccessBlockCommand,
} from '@aws-sdk/client-s3';
import {
  publicAccessBlockFlags as flags,
  type PublicAccessBlock,
  publicAccessBlockRequests,
} from '@corvane/bridge/permissions/publicAccessBlock.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded } from '../../answer.ts';
import { registerHandlers } from '../../bridge.ts';
import { holdClient } from '../../connections/index.ts';
import { hasOnly, requireInput } from '../../inputs.ts';
import { logged } from '../../loggedHandlers.ts';
import { readSetting } from '../../readSetting.ts';
import { type BucketSetting, removeSetting, writeSetting } from '../bucketSetting.ts';
import type { PermissionsServices } from '../services.ts';
import { trimmedBucketName } from '../trimmedBucketName.ts';

/** Answers the window's requests for what a bucket refuses although its ACLs or its policy allow it to everybody. */
export function registerPublicAccessBlock(requests: RequestRegistry, services: PermissionsServices): void {
  const blockOf = (bucketName: string): BucketSetting<PublicAccessBlock> => {
    const bucket = { Bucket: trimmedBucketName(bucketName) };
    const client = holdClient(services);
    return {
      client,
      name: 'the Block Public Access settings',
      missing: 'NoSuchPublicAccessBlockConfiguration',
      get: async () => {
        const reply = await client().send(new GetPublicAccessBlockCommand(bucket));
        const found = reply.PublicAccessBlockConfiguration;
        return flags.some((flag) => found?.[flag] !== undefined) ? found : undefined;
      },
      put: (PublicAccessBlockConfiguration) =>
        client().send(new PutPublicAccessBlockCommand({ ...bucket, PublicAccessBlockConfiguration })),
      remove: () => client().send(new DeletePublicAccessBlockCommand(bucket)),
    };
  };

  const handlers = logged<typeof publicAccessBlockRequests>({
    getPublicAccessBlock: ({ bucketName }) =>
      answerCoded('Unknown error.', async () => ({
        config: (await readSetting(blockOf(bucketName))) ?? null,
      })),

    putPublicAccessBlock: ({ bucketName, config }) =>
      answerCoded('Unknown error.', async () => {
        const block = blockOf(bucketName);
        requireFlags(config);
        await writeSetting(block, await completeFlags(block, config));
        return {};
      }),

    deletePublicAccessBlock: ({ bucketName, confirm }) =>
      answerCoded('Failed to delete public access block', async () => {
        requireInput(
          confirm === true,
          'This will remove all public access block settings, potentially making the bucket publicly accessible. Pass confirm: true to proceed.',
          'ConfirmationRequired',
        );
        await removeSetting(blockOf(bucketName));
        return {};
      }),
  });
  registerHandlers(requests, publicAccessBlockRequests)(handlers);
}

/** Any other name would be left out on the way to S3, which takes a missing flag for one that is off. */
function requireFlags(config: unknown): asserts config is PublicAccessBlock {
  const isFlag = (value: unknown) => typeof value === 'boolean';
  requireInput(
    hasOnly(config, Object.fromEntries(flags.map((flag) => [flag, isFlag]))),
    `Block Public Access consists of ${flags.join(', ')}, each of them true or false.`,
  );
}

/** Flags that are left out stay as the bucket has them. */
async function completeFlags(
  block: BucketSetting<PublicAccessBlock>,
  config: PublicAccessBlock,
): Promise<PublicAccessBlock> {
  const isComplete = flags.every((flag) => config[flag] !== undefined);
  const found = isComplete ? undefined : await readSetting(block);
  return Object.fromEntries(flags.map((flag) => [flag, config[flag] ?? found?.[flag] ?? false]));
}
