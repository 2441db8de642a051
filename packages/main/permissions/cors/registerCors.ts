import { DeleteBucketCorsCommand, PutBucketCorsCommand } from '@aws-sdk/client-s3';
import { type CorsRule, corsRequests } from '@corvane/bridge/permissions/cors.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { replaceSeen, type WholeSetting } from '../../s3/settings/replaceSeen.ts';
import type { PermissionsServices } from '../services.ts';
import { trimmedBucketName } from '../trimmedBucketName.ts';
import { areSameCorsRules, requireCorsRules } from './corsRules.ts';
import { readCorsRules } from './readCorsRules.ts';

/** Answers the window's requests for which web pages may use a bucket. */
export function registerCors(requests: RequestRegistry, services: PermissionsServices): void {
  const corsOf = (name: string): WholeSetting<CorsRule[], CorsRule[] | undefined> => {
    const bucketName = trimmedBucketName(name);
    const bucket = { Bucket: bucketName };
    const client = holdClient(services);
    return {
      client,
      bucketName,
      name: 'CORS rules',
      read: async () => (await readCorsRules(client(), bucketName)) ?? [],
      write: (CORSRules) =>
        CORSRules
          ? new PutBucketCorsCommand({ ...bucket, CORSConfiguration: { CORSRules } })
          : new DeleteBucketCorsCommand(bucket),
      isSame: (found, other = []) => areSameCorsRules(found, other),
    };
  };

  const handlers = logged<typeof corsRequests>({
    getBucketCors: ({ bucketName }) =>
      answerCoded('Unknown error.', async () => ({ rules: await corsOf(bucketName).read() })),

    putBucketCors: ({ bucketName, rules, seen }) =>
      answerCoded('Unknown error.', async () => {
        const cors = corsOf(bucketName);
        requireCorsRules(rules);
        requireCorsRules(seen);
        await replaceSeen(cors, () => ({ seen, wanted: rules }));
        return {};
      }),

    deleteBucketCors: ({ bucketName, seen }) =>
      answerCoded('Unknown error.', async () => {
        const cors = corsOf(bucketName);
        requireCorsRules(seen);
        await replaceSeen(cors, () => ({ seen, wanted: undefined }));
        return {};
      }),
  });
  registerHandlers(requests, corsRequests)(handlers);
}
