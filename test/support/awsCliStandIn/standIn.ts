// Behaves like AWS CLI 2.32 as far as signing in through the browser goes. It takes the place of AWS itself too: the
// code that the browser brings back holds the keys.
import { createHash, randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import type { CliLoginKeys, StandInFault } from './index.ts';

const { AWS_CONFIG_FILE = '', AWS_LOGIN_CACHE_DIRECTORY = '', AWS_REGION } = process.env;
const fault = process.env.AWS_CLI_STAND_IN_FAULT as StandInFault | undefined;
const command = process.argv.slice(2).join(' ');

function fail(message: string): never {
  process.stderr.write(`\naws: [ERROR]: ${message}\n`);
  process.exit(255);
}

const cacheFile = (session: string) =>
  join(AWS_LOGIN_CACHE_DIRECTORY, `${createHash('sha256').update(session).digest('hex')}.json`);

/** Whose login the configured file names. */
function currentSession(): string | undefined {
  if (!existsSync(AWS_CONFIG_FILE)) return undefined;
  return /^login_session = (.*)$/m.exec(readFileSync(AWS_CONFIG_FILE, 'utf8'))?.[1];
}

if (command.startsWith('login --region ')) {
  login(command.slice('login --region '.length));
} else if (command === 'configure export-credentials --format process') {
  exportCredentials();
} else {
  fail(`argument command: Found invalid choice '${command}'`);
}

function login(region: string): void {
  if (fault === 'login-fails') fail('An error occurred. See https://docs.aws.amazon.com/cli/ for help.');
  if (fault === 'login-needs-no-browser') return;
  if (fault === 'login-hangs') return void setInterval(() => {}, 1000);
  if (fault === 'login-prints-too-much') return void process.stdout.write('x'.repeat(300_000));
  const state = randomUUID();
  const server = createServer((request, response) => {
    const query = new URL(request.url!, 'http://127.0.0.1').searchParams;
    if (query.get('state') !== state) return void response.writeHead(400).end();
    response.end('You can close this page.');
    response.once('close', () => {
      if (query.has('error')) fail(`The login was refused: ${query.get('error')}`);
      keep(JSON.parse(Buffer.from(query.get('code')!, 'base64url').toString()), region);
      process.exit();
    });
  });
  server.listen(0, '127.0.0.1', () => {
    const { port } = server.address() as AddressInfo;
    const query = new URLSearchParams({
      response_type: 'code',
      client_id: 'arn:aws:signin:::devtools/same-device',
      state,
      redirect_uri: `http://127.0.0.1:${port}/oauth/callback`,
    });
    process.stdout.write(
      `Attempting to open your default browser.\nIf the browser does not open, open the following URL:\n\nhttps://${region}.signin.aws.amazon.com/v1/authorize?${query}\n`,
    );
  });
}

function keep({ arn, ...accessToken }: CliLoginKeys, region: string): void {
  const before = currentSession();
  if (before && before !== arn) {
    process.stdout.write(
      `Profile default is already configured to use session ${before}. Overwrite? (y/n): `,
    );
    if (readFileSync(0, 'utf8') !== 'y\n') fail('EOF when reading a line');
  }
  mkdirSync(AWS_LOGIN_CACHE_DIRECTORY, { recursive: true });
  writeFileSync(cacheFile(arn), JSON.stringify({ accessToken, refreshToken: randomUUID() }), { mode: 0o600 });
  writeFileSync(AWS_CONFIG_FILE, `[default]\nlogin_session = ${arn}\nregion = ${region}\n`);
  console.log(`\nUpdated profile default to use ${arn} credentials.`);
}

function exportCredentials(): void {
  if (fault === 'export-hangs') return void setInterval(() => {}, 1000);
  const session = currentSession();
  if (process.env.AWS_ACCESS_KEY_ID || process.env.AWS_PROFILE || !AWS_REGION)
    fail('The environment leads elsewhere.');
  if (!session) fail('Unable to retrieve credentials: no credentials found');
  const { accessToken } = JSON.parse(readFileSync(cacheFile(session), 'utf8'));
  const { accessKeyId, secretAccessKey, sessionToken, expiresAt } = accessToken;
  if (Date.parse(expiresAt) <= Date.now())
    fail("Your session has expired or credentials have changed. Please reauthenticate using 'aws login'.");
  const keys = {
    Version: 1,
    AccessKeyId: accessKeyId,
    SecretAccessKey: fault === 'export-incomplete' ? undefined : secretAccessKey,
    SessionToken: sessionToken,
    Expiration: expiresAt,
  };
  console.log(JSON.stringify(keys, null, 2));
}
