import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { cliEnvironment } from '../../sign-in/index.ts';
import { awsCliEnvironment } from './awsCliEnvironment.ts';
import { networkVariables } from './networkVariables.ts';

const users = {
  PATH: '/bin',
  HOME: '/home/ada',
  aws_profile: 'other',
  AWS_ENDPOINT_URL: 'http://127.0.0.1:9',
  https_proxy: 'http://old.test:1',
  ALL_PROXY: 'http://old.test:2',
};
const credentials = { accessKeyId: 'ASIA1', secretAccessKey: 's', sessionToken: 't', region: 'eu-west-1' };

it('leads the AWS CLI to AWS on the same way as the program, with the keys of the run alone', async () => {
  const home = temporaryFolder();
  const proxyEnv = { HTTPS_PROXY: 'http://proxy.test:8080', NO_PROXY: 'localhost' };
  const network = await networkVariables({ proxyEnv, extraCa: ['-- own --'] }, users, home);
  const certificates = join(home, 'certificates.pem');
  expect(readFileSync(certificates, 'utf8')).toMatch(/-----BEGIN CERTIFICATE-----[\s\S]*-- own --$/);
  expect(awsCliEnvironment(users, { credentials, login: undefined, network, home }, cliEnvironment)).toEqual({
    PATH: '/bin',
    HOME: home,
    USERPROFILE: home,
    ...proxyEnv,
    SSL_CERT_FILE: certificates,
    AWS_CA_BUNDLE: certificates,
    AWS_ENDPOINT_URL: 'http://127.0.0.1:9',
    AWS_ACCESS_KEY_ID: 'ASIA1',
    AWS_SECRET_ACCESS_KEY: 's',
    AWS_SESSION_TOKEN: 't',
    AWS_REGION: 'eu-west-1',
    AWS_DEFAULT_REGION: 'eu-west-1',
    AWS_CONFIG_FILE: join(home, 'config'),
    AWS_SHARED_CREDENTIALS_FILE: join(home, 'credentials'),
    AWS_LOGIN_CACHE_DIRECTORY: join(home, 'cli', 'cache'),
    AWS_EC2_METADATA_DISABLED: 'true',
    AWS_CLI_AUTO_PROMPT: 'off',
    AWS_PAGER: '',
  });
});

it('leaves signing to the AWS CLI where that keeps the login, and goes past the proxies of the system', async () => {
  const home = temporaryFolder();
  const login = { configPath: '/login/config', credentialsPath: '/login/credentials' };
  const network = await networkVariables(undefined, {}, home);
  const env = awsCliEnvironment(users, { credentials, login, network, home }, cliEnvironment);
  expect(env).toMatchObject({ AWS_CONFIG_FILE: '/login/config', NO_PROXY: '*' });
  expect(env).not.toHaveProperty('AWS_ACCESS_KEY_ID');
});
