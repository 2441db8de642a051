import { join } from 'node:path';
import type { IsolatedAwsPaths } from '../../connections/index.ts';
import type { RunCredentials } from '../execution.ts';

/** The files in which the AWS CLI finds its settings. */
export type ConfigPaths = Pick<IsolatedAwsPaths, 'configPath' | 'credentialsPath'>;

/** Makes the environment in which the AWS CLI knows one login only. */
export type CliEnvironment = (
  env: NodeJS.ProcessEnv,
  paths: ConfigPaths,
  region: string,
) => NodeJS.ProcessEnv;

export interface AwsCliSurroundings {
  credentials: RunCredentials;
  /** Where the AWS CLI keeps the login, when it does: it then signs by itself. */
  login: ConfigPaths | undefined;
  network: Readonly<Record<string, string>>;
  /** Takes the place of the user's own, in which an alias or an endpoint could lead a command elsewhere. */
  home: string;
}

/** The environment in which reviewed commands run. */
export function awsCliEnvironment(
  env: NodeJS.ProcessEnv,
  { credentials, login, network, home }: AwsCliSurroundings,
  cliEnvironment: CliEnvironment,
): NodeJS.ProcessEnv {
  const { accessKeyId, secretAccessKey, sessionToken, region } = credentials;
  const own = { configPath: join(home, 'config'), credentialsPath: join(home, 'credentials') };
  return {
    ...Object.fromEntries(Object.entries(env).filter(([name]) => !/^AWS_|_PROXY$/i.test(name))),
    HOME: home,
    USERPROFILE: home,
    ...network,
    ...cliEnvironment({}, login ?? own, region),
    AWS_CLI_AUTO_PROMPT: 'off',
    AWS_PAGER: '',
    ...(!login && {
      AWS_ACCESS_KEY_ID: accessKeyId,
      AWS_SECRET_ACCESS_KEY: secretAccessKey,
      ...(sessionToken && { AWS_SESSION_TOKEN: sessionToken }),
    }),
  };
}
