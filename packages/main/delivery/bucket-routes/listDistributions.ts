/*
 * Collects the distributions page by page, following CloudFront's markers until a page names no
 * next one. The sign-in is checked before each request, and a refusal by AWS becomes a coded error
 * with advice, while other errors pass unchanged. The client is destroyed however it ends.
 */
import {
  CloudFrontClient,
  type DistributionSummary,
  ListDistributionsCommand,
} from '@aws-sdk/client-cloudfront';
import { type AwsServices, awsClientSettings, endWithRequest } from '../../connections/index.ts';
import { extractAwsErrorCode, isAccessDenied } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';

/** Lists all distributions of the account. `checkSignIn` fails once somebody else has signed in. */
export async function listDistributions(
  services: AwsServices,
  checkSignIn: () => void,
): Promise<DistributionSummary[]> {
  const client = endWithRequest(new CloudFrontClient(await awsClientSettings(services)));
  const distributions: DistributionSummary[] = [];
  // Holds the markers already used, with `undefined` for the first page. After `undefined` and E1,
  // a second E1 throws before a third request, where the loop would otherwise run forever.
  const markers = new Set<string | undefined>();
  let Marker: string | undefined;
  try {
    do {
      if (markers.has(Marker)) throw new Error('CloudFront returned a repeated distribution marker');
      markers.add(Marker);
      checkSignIn();
      const { DistributionList } = await client.send(new ListDistributionsCommand({ Marker }));
      distributions.push(...(DistributionList?.Items ?? []));
      Marker = DistributionList?.NextMarker;
    } while (Marker);
    return distributions;
  } catch (error) {
    if (!isAccessDenied(error)) throw error;
    const advice = "Check the active profile's permissions.";
    throw codedError(
      extractAwsErrorCode(error),
      `Access denied for cloudfront:ListDistributions. ${advice} AWS: ${messageOf(error)}`,
    );
  } finally {
    client.destroy();
  }
}
