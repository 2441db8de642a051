import { isDeepStrictEqual } from 'node:util';
import {
  publicAccessBlockFlags as flags,
  type PublicAccessBlock,
  publicAccessBlockRequests,
} from '@corvane/bridge/permissions/publicAccessBlock.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { hasOnly, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { replaceSeen } from '../../s3/settings/replaceSeen.ts';
import type { PermissionsServices } from '../services.ts';
import { trimmedBucketName } from '../trimmedBucketName.ts';
import { publicAccessBlockSetting } from './publicAccessBlock.ts';

/** Answers the window's requests for what a bucket refuses although its ACLs or its policy allow it to everybody. */
export function registerPublicAccessBlock(requests: RequestRegistry, services: PermissionsServices): void {
  const blockOf = (name: string) => publicAccessBlockSetting(holdClient(services), trimmedBucketName(name));

  const handlers = logged<typeof publicAccessBlockRequests>({
    getPublicAccessBlock: ({ bucketName }) =>
      answerCoded('Unknown error.', async () => ({
        config: await blockOf(bucketName).read(),
      })),

    putPublicAccessBlock: ({ bucketName, config, seen }) =>
      answerCoded('Unknown error.', async () => {
        const block = blockOf(bucketName);
        requireFlags(config);
        if (seen !== null) requireFlags(seen);
        await replaceSeen(block, (found) => ({ seen, wanted: completeFlags(found, config) }));
        return {};
      }),

    deletePublicAccessBlock: ({ bucketName, confirm }) =>
      answerCoded('Failed to delete public access block', async () => {
        requireInput(
          confirm === true,
          'This will remove all public access block settings, potentially making the bucket publicly accessible. Pass confirm: true to proceed.',
          'ConfirmationRequired',
        );
        // Flags that are all off are a setting, too.
        const block = { ...blockOf(bucketName), isSame: isDeepStrictEqual };
        await replaceSeen(block, (found) => ({ seen: found, wanted: null }));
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
function completeFlags(found: PublicAccessBlock | null, config: PublicAccessBlock): PublicAccessBlock {
  return Object.fromEntries(flags.map((flag) => [flag, config[flag] ?? found?.[flag] ?? false]));
}
