/*
 * Reads a Region's functions page by page into plain records, in which an absent field becomes an
 * empty string. Each call has its own client, destroyed however the call ends. The sign-in is
 * checked before the first request and after each page, so a change in between ends the listing
 * with an error.
 */
import { LambdaClient, paginateListFunctions } from '@aws-sdk/client-lambda';
import type { ListedFunction } from '@corvane/bridge/lambda/functions.ts';
import { type AwsServices, awsClientSettings, endWithRequest } from '../connections/index.ts';

/** Lists all functions of a Region. `checkSignIn` fails once somebody else has signed in. */
export async function listFunctions(
  services: AwsServices,
  region: string,
  checkSignIn: () => void,
): Promise<ListedFunction[]> {
  const settings = await awsClientSettings(services);
  const client = endWithRequest(new LambdaClient({ ...settings, region }));
  try {
    checkSignIn();
    const functions: ListedFunction[] = [];
    for await (const { Functions = [] } of paginateListFunctions({ client, pageSize: 50 }, {})) {
      for (const each of Functions)
        functions.push({
          name: each.FunctionName ?? '',
          arn: each.FunctionArn ?? '',
          runtime: each.Runtime ?? '',
          description: each.Description ?? '',
          lastModified: each.LastModified ?? '',
        });
      checkSignIn();
    }
    return functions;
  } finally {
    client.destroy();
  }
}
