/*
 * Ties the window's CORS requests to a bucket's setting. Reading goes straight to S3, while both
 * changes pass the rules that the window has seen to `replaceSeen`, along with the wanted ones.
 */
import { corsRequests } from '@corvane/bridge/permissions/cors.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { replaceSeen } from '../../s3/settings/replaceSeen.ts';
import type { PermissionsServices } from '../services.ts';
import { trimmedBucketName } from '../trimmedBucketName.ts';
import { requireCorsRules } from './corsRules.ts';
import { corsSetting } from './corsSetting.ts';

/** Answers the window's requests for which web pages may use a bucket. */
export function registerCors(requests: RequestRegistry, services: PermissionsServices): void {
  // Called inside the callbacks of `answerCoded`, so that what it throws is answered there too.
  const corsOf = (name: string) => corsSetting(holdClient(services), trimmedBucketName(name));

  const handlers = logged<typeof corsRequests>({
    getBucketCors: ({ bucketName }) =>
      answerCoded('Unknown error.', async () => ({ rules: await corsOf(bucketName).read() })),

    putBucketCors: ({ bucketName, rules, seen }) =>
      answerCoded('Unknown error.', async () => {
        const cors = corsOf(bucketName);
        requireCorsRules(rules);
        // The seen rules come from the window as well, so their declared type proves nothing until
        // they are checked.
        requireCorsRules(seen);
        await replaceSeen(cors, () => ({ seen, wanted: rules }));
        return {};
      }),

    deleteBucketCors: ({ bucketName, seen }) =>
      answerCoded('Unknown error.', async () => {
        const cors = corsOf(bucketName);
        requireCorsRules(seen);
        // Undefined makes `corsSetting` send the delete command; an empty list would be truthy and
        // be sent as rules.
        await replaceSeen(cors, () => ({ seen, wanted: undefined }));
        return {};
      }),
  });
  registerHandlers(requests, corsRequests)(handlers);
}
