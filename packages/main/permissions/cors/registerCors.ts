import { DeleteBucketCorsCommand, GetBucketCorsCommand, PutBucketCorsCommand } from '@aws-sdk/client-s3';
import { type CorsRule, corsRequests } from '@corvane/bridge/permissions/cors.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded } from '../../answer.ts';
import { hasNoContent } from '../../awsErrors.ts';
import { registerHandlers } from '../../bridge.ts';
import { holdClient } from '../../connections/index.ts';
import { logged } from '../../loggedHandlers.ts';
import { readSetting } from '../../readSetting.ts';
import { type BucketSetting, removeSetting, writeSetting } from '../bucketSetting.ts';
import type { PermissionsServices } from '../services.ts';
import { trimmedBucketName } from '../trimmedBucketName.ts';
import { requireCorsRules } from './corsRules.ts';

/** Answers the window's requests for which web pages may use a bucket. */
export function registerCors(requests: RequestRegistry, services: PermissionsServices): void {
  const corsOf = (bucketName: string): BucketSetting<CorsRule[]> => {
    const bucket = { Bucket: trimmedBucketName(bucketName) };
    const client = holdClient(services);
    return {
      client,
      name: 'the CORS rules',
      missing: 'NoSuchCORSConfiguration',
      get: async () => {
        const reply = await client().send(new GetBucketCorsCommand(bucket));
        return hasNoContent(reply) ? null : reply.CORSRules;
      },
      put: (CORSRules) =>
        client().send(new PutBucketCorsCommand({ ...bucket, CORSConfiguration: { CORSRules } })),
      remove: () => client().send(new DeleteBucketCorsCommand(bucket)),
    };
  };

  const handlers = logged<typeof corsRequests>({
    getBucketCors: ({ bucketName }) =>
      answerCoded('Unknown error.', async () => ({ rules: (await readSetting(corsOf(bucketName))) ?? [] })),

    putBucketCors: ({ bucketName, rules }) =>
      answerCoded('Unknown error.', async () => {
        const cors = corsOf(bucketName);
        requireCorsRules(rules);
        await writeSetting(cors, rules);
        return {};
      }),

    deleteBucketCors: ({ bucketName }) =>
      answerCoded('Unknown error.', async () => {
        await removeSetting(corsOf(bucketName));
        return {};
      }),
  });
  registerHandlers(requests, corsRequests)(handlers);
}
