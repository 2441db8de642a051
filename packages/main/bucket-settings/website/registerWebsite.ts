/*
 * Adds the handler that asks S3 for a bucket's website settings and answers with its index and
 * error documents, plus a public URL where the client talks to AWS itself. Errors thrown on the
 * way, coded or not, end in `answerCoded`, which makes them the answer.
 */
import { GetBucketWebsiteCommand } from '@aws-sdk/client-s3';
import { noWebsite, websiteRequests } from '@corvane/bridge/bucket-settings/website.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { websiteUrl } from '../../s3/websiteUrl.ts';
import type { BucketSettingsServices } from '../services.ts';

/** Answers whether a bucket is a website, and where that is. */
export function registerWebsite(requests: RequestRegistry, services: BucketSettingsServices): void {
  const handlers = logged<typeof websiteRequests>({
    getBucketWebsite: ({ bucketName }) =>
      answerCoded('Unknown error getting website config.', async () => {
        const client = holdClient(services)();
        const read = client.send(new GetBucketWebsiteCommand({ Bucket: bucketName }));
        // Only the code for a missing website gets its own sentence; any other failure is thrown
        // on unchanged.
        const { IndexDocument, ErrorDocument, RedirectAllRequestsTo } = await read.catch((error) => {
          throw hasCode(error, noWebsite) ? codedError(noWebsite, 'Website hosting not enabled') : error;
        });
        // A compatible server may take the question for another, and answer with a list of objects.
        if (!IndexDocument && !RedirectAllRequestsTo)
          throw codedError('NotImplemented', 'The server does not tell whether a bucket is a website.');
        // A website that redirects all requests passes the check above without an index document,
        // so both fields may be undefined.
        const config = { indexDocument: IndexDocument?.Suffix, errorDocument: ErrorDocument?.Key };
        // The address pattern is that of AWS, so a custom endpoint gets no URL and no Region is
        // looked up.
        if (client.config.isCustomEndpoint) return { config };
        return {
          config,
          websiteUrl: websiteUrl(bucketName, await services.clients.findRegionOf(bucketName)),
        };
      }),
  });
  registerHandlers(requests, websiteRequests)(handlers);
}
