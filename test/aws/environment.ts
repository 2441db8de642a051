import { devNull } from 'node:os';

/** Where a server is, and what opens it. */
export interface ServerAddress {
  endpoint: string;
  region: string;
  credentials: { accessKeyId: string; secretAccessKey: string };
}

/** Lets a program's AWS SDK or CLI speak to this server alone, whatever the user has set up for AWS. */
export function awsEnvironment({ endpoint, region, credentials }: ServerAddress): NodeJS.ProcessEnv {
  const usersOwn = Object.keys(process.env).filter((name) => name.startsWith('AWS_'));
  return {
    ...Object.fromEntries(usersOwn.map((name) => [name, undefined])),
    AWS_ENDPOINT_URL: endpoint,
    // The account's number comes before its host's name. `localhostNames.ts` leads such names here.
    AWS_ENDPOINT_URL_S3_CONTROL: endpoint.replace('127.0.0.1', 'localhost'),
    AWS_REGION: region,
    AWS_DEFAULT_REGION: region,
    AWS_ACCESS_KEY_ID: credentials.accessKeyId,
    AWS_SECRET_ACCESS_KEY: credentials.secretAccessKey,
    AWS_CONFIG_FILE: devNull,
    AWS_SHARED_CREDENTIALS_FILE: devNull,
    AWS_EC2_METADATA_DISABLED: 'true',
  };
}
