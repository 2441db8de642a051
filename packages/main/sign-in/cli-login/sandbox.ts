import { createHash } from 'node:crypto';
import { mkdirSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { IsolatedAwsPaths } from '../../connections/index.ts';

/** The private folder of a profile's login, made when it is missing. The empty name has that of earlier versions. */
export function isolatedAwsPaths(userDataFolder: string, profileName: string): IsolatedAwsPaths {
  const all = join(userDataFolder, '.aws-cli-login');
  const dir = profileName
    ? join(all, 'profiles', createHash('sha256').update(profileName).digest('hex'))
    : all;
  mkdirSync(dir, { recursive: true, mode: 0o700 });
  return {
    configPath: join(dir, 'config'),
    credentialsPath: join(dir, 'credentials'),
    cliCacheDir: cacheBeside(join(dir, 'config')),
    dir,
  };
}

/** Removes the keys that the AWS CLI keeps for a login. They lie there in the clear. */
export function removeLogin({ configPath, credentialsPath, cliCacheDir }: IsolatedAwsPaths): void {
  for (const path of [cliCacheDir, configPath, credentialsPath])
    rmSync(path, { recursive: true, force: true });
}

/** These would lead the AWS CLI to other credentials than those of the login. */
const otherCredentials = new Set([
  'AWS_ACCESS_KEY_ID',
  'AWS_SECRET_ACCESS_KEY',
  'AWS_SESSION_TOKEN',
  'AWS_SECURITY_TOKEN',
  'AWS_PROFILE',
  'AWS_DEFAULT_PROFILE',
  'AWS_ROLE_ARN',
  'AWS_ROLE_SESSION_NAME',
  'AWS_WEB_IDENTITY_TOKEN_FILE',
  'AWS_CONTAINER_CREDENTIALS_RELATIVE_URI',
  'AWS_CONTAINER_CREDENTIALS_FULL_URI',
]);

/** The environment in which the AWS CLI knows one login only, and keeps all that belongs to it in its folder. */
export function cliEnvironment(
  env: NodeJS.ProcessEnv,
  { configPath, credentialsPath }: Pick<IsolatedAwsPaths, 'configPath' | 'credentialsPath'>,
  region: string,
): NodeJS.ProcessEnv {
  return {
    ...Object.fromEntries(Object.entries(env).filter(([name]) => !otherCredentials.has(name.toUpperCase()))),
    AWS_CONFIG_FILE: configPath,
    AWS_SHARED_CREDENTIALS_FILE: credentialsPath,
    AWS_LOGIN_CACHE_DIRECTORY: cacheBeside(configPath),
    AWS_EC2_METADATA_DISABLED: 'true',
    AWS_REGION: region,
    AWS_DEFAULT_REGION: region,
  };
}

const cacheBeside = (configPath: string) => join(dirname(configPath), 'cli', 'cache');
