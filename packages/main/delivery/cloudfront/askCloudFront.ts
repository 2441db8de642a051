import type { CloudFront } from '@aws-sdk/client-cloudfront';
import { type QueryServices, serviceAsker } from '../../connections/index.ts';
import { requireInput } from '../../requests/inputs.ts';

/** Asks CloudFront for who is signed in when the request begins, and for nobody else. */
export type AskCloudFront = <Reply>(ask: (cloudFront: CloudFront) => Promise<Reply>) => Promise<Reply>;

export function cloudFrontAsker(services: QueryServices): AskCloudFront {
  const { clients } = services;
  // The client is large, and of no use to the start of the program.
  const getClient = clients.serviceClients(
    'CloudFront',
    async () => (await import('@aws-sdk/client-cloudfront')).CloudFront,
  );
  const ask = serviceAsker(services, getClient, 'Region is required');
  return async (work) => {
    requireInput(
      !clients.getEndpointConfig(),
      'CloudFront tools are AWS-only and are unavailable while an S3-compatible endpoint is active.',
      'UNSUPPORTED_ENDPOINT',
    );
    // It is the same in all Regions, but another one in China.
    return await ask(clients.getCurrentRegion() || 'us-east-1', work);
  };
}
