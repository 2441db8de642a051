import { once } from 'node:events';
import http, { type IncomingMessage } from 'node:http';
import https from 'node:https';
import { ListBucketsCommand, S3Client } from '@aws-sdk/client-s3';
import { GetRoleCredentialsCommand, SSOClient } from '@aws-sdk/client-sso';
import { GetCallerIdentityCommand, STSClient } from '@aws-sdk/client-sts';
import { getEndpointFromInstructions } from '@smithy/core/endpoints';
import { withinTime } from '../../async/withinTime.ts';
import { createAgents, type NetworkOptions } from '../../connections/index.ts';
import { codedError } from '../../errors/codedError.ts';

/** Where the program's requests to AWS go from here, which the environment can change. */
export const awsServers = {
  async s3(region: string): Promise<URL> {
    const { config } = new S3Client({ region });
    return (await getEndpointFromInstructions({}, ListBucketsCommand, config)).url;
  },
  async sts(region: string): Promise<URL> {
    const { config } = new STSClient({ region });
    return (await getEndpointFromInstructions({}, GetCallerIdentityCommand, config)).url;
  },
  /** Hands out the keys of the roles of IAM Identity Center. */
  async portal(region: string): Promise<URL> {
    const { config } = new SSOClient({ region });
    return (await getEndpointFromInstructions({}, GetRoleCredentialsCommand, config)).url;
  },
};

/** In seconds. */
const longestWait = 8;

/** Asks a server for any answer, without keys. Answers the time that it tells, or fails when there is no way to it. */
export async function reach(url: URL, options: NetworkOptions): Promise<Date | undefined> {
  const agents = createAgents(options);
  const isSecure = url.protocol === 'https:';
  const agent = isSecure
    ? (agents?.httpsAgent ?? new https.Agent())
    : (agents?.httpAgent ?? new http.Agent());
  const request = (isSecure ? https : http).request(url, { method: 'HEAD', agent });
  try {
    const answered = once(request.end(), 'response') as Promise<[IncomingMessage]>;
    const [response] = await withinTime(
      answered,
      longestWait * 1000,
      `The server did not answer within ${longestWait} seconds.`,
    );
    const { statusCode, headers } = response.resume();
    if (statusCode === 407) throw codedError('ERR_PROXY_TUNNEL', '407 Proxy Authentication Required');
    const time = new Date(headers.date ?? Number.NaN);
    return Number.isNaN(time.getTime()) ? undefined : time;
  } finally {
    request.destroy();
    agent.destroy();
  }
}
