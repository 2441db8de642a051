// Behaves like AWS CLI 2.32 as far as signing in through the browser goes, and leaves all else to the installed one. In
// that it takes the place of AWS itself too: the code that the browser brings back holds the keys.
import { spawnSync } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { devNull } from 'node:os';
import { dirname } from 'node:path';
import { type CliLoginKeys, keepCliLogin, loginFile, type StandInFault } from './index.ts';

/**
 * The functions further down are hoisted, so the command can be chosen before their declarations,
 * but these constants must be set before that choice runs.
 */
const { AWS_CONFIG_FILE = '', AWS_LOGIN_CACHE_DIRECTORY = '', AWS_REGION } = process.env;
const fault = process.env.AWS_CLI_STAND_IN_FAULT as StandInFault | undefined;
/**
 * Serves for choosing a branch and for the error text; `runWithLogin` passes on the original
 * arguments, so that one with spaces stays whole.
 */
const command = process.argv.slice(2).join(' ');

/**
 * Ends the process at once. The return type `never` lets callers go on as if the failed case were
 * excluded, as `exportCredentials` does with its session.
 */
function fail(message: string): never {
  process.stderr.write(`\naws: [ERROR]: ${message}\n`);
  process.exit(255);
}

/** Whose login the configured file names. */
function currentSession(): string | undefined {
  if (!existsSync(AWS_CONFIG_FILE)) return undefined;
  // The `m` flag lets the pattern match one line within the file, in the form that `keepCliLogin`
  // writes. Without such a line the result is undefined, which counts as not signed in.
  return /^login_session = (.*)$/m.exec(readFileSync(AWS_CONFIG_FILE, 'utf8'))?.[1];
}

if (command.startsWith('login --region ')) {
  login(command.slice('login --region '.length));
} else if (command === 'configure export-credentials --format process') {
  exportCredentials();
} else if (currentSession()) {
  runWithLogin();
} else {
  fail(`argument command: Found invalid choice '${command}'`);
}

function login(region: string): void {
  if (fault === 'login-fails') fail('An error occurred. See https://docs.aws.amazon.com/cli/ for help.');
  if (fault === 'login-needs-no-browser') return;
  // The idle timer keeps the process alive until someone kills it.
  if (fault === 'login-hangs') return void setInterval(() => {}, 1000);
  if (fault === 'login-prints-too-much') return void process.stdout.write('x'.repeat(300_000));
  const state = randomUUID();
  const server = createServer((request, response) => {
    const query = new URL(request.url!, 'http://127.0.0.1').searchParams;
    // An answer with a foreign state gets 400 and the server goes on listening, so the right
    // answer can still arrive.
    if (query.get('state') !== state) return void response.writeHead(400).end();
    response.end('You can close this page.');
    // Waits until the reply is over, because exiting earlier could cut off the page that the
    // browser is still receiving.
    response.once('close', () => {
      if (query.has('error')) fail(`The login was refused: ${query.get('error')}`);
      keep(JSON.parse(Buffer.from(query.get('code')!, 'base64url').toString()), region);
      process.exit();
    });
  });
  // Port 0 has the system pick a free port, so the address for the browser can be put together
  // only once the server listens.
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

function keep(keys: CliLoginKeys, region: string): void {
  const before = currentSession();
  // Signing in again with the same ARN replaces the keys without a question.
  if (before && before !== keys.arn) {
    process.stdout.write(
      `Profile default is already configured to use session ${before}. Overwrite? (y/n): `,
    );
    // Reads standard input to its end, so whoever answers must send "y" with a line break and then
    // close the input.
    if (readFileSync(0, 'utf8') !== 'y\n') fail('EOF when reading a line');
  }
  // Writes the keys to `cli/cache` beside the configuration file. `keysOf` reads from
  // AWS_LOGIN_CACHE_DIRECTORY instead, so both must mean the same folder for later commands to
  // find this login.
  keepCliLogin(dirname(AWS_CONFIG_FILE), keys, region);
  console.log(`\nUpdated profile default to use ${keys.arn} credentials.`);
}

/** Has the installed AWS CLI do it, which knows no logins. */
function runWithLogin(): void {
  const { accessKeyId, secretAccessKey, sessionToken } = keysOf(currentSession()!);
  // The keys go in through the environment, and the empty configuration hides the `login_session`
  // line. An undefined session token is left out, even if this process has inherited one.
  const { status } = spawnSync('python3', ['-m', 'awscli', ...process.argv.slice(2)], {
    env: {
      ...process.env,
      AWS_CONFIG_FILE: devNull,
      AWS_ACCESS_KEY_ID: accessKeyId,
      AWS_SECRET_ACCESS_KEY: secretAccessKey,
      AWS_SESSION_TOKEN: sessionToken,
    },
    stdio: 'inherit',
  });
  // The status is null if a signal ended the program or it could not start.
  process.exitCode = status ?? 255;
}

function keysOf(session: string): Omit<CliLoginKeys, 'arn'> {
  return JSON.parse(readFileSync(loginFile(AWS_LOGIN_CACHE_DIRECTORY, session), 'utf8')).accessToken;
}

function exportCredentials(): void {
  if (fault === 'export-hangs') return void setInterval(() => {}, 1000);
  const session = currentSession();
  if (process.env.AWS_ACCESS_KEY_ID || process.env.AWS_PROFILE || !AWS_REGION)
    fail('The environment leads elsewhere.');
  if (!session) fail('Unable to retrieve credentials: no credentials found');
  const { accessKeyId, secretAccessKey, sessionToken, expiresAt } = keysOf(session);
  // A login counts as expired from the very millisecond of its end.
  if (Date.parse(expiresAt) <= Date.now())
    fail("Your session has expired or credentials have changed. Please reauthenticate using 'aws login'.");
  // `JSON.stringify` drops undefined values, so an incomplete export lacks the name
  // `SecretAccessKey` altogether, as one without a session token lacks `SessionToken`.
  const keys = {
    Version: 1,
    AccessKeyId: accessKeyId,
    SecretAccessKey: fault === 'export-incomplete' ? undefined : secretAccessKey,
    SessionToken: sessionToken,
    Expiration: expiresAt,
  };
  console.log(JSON.stringify(keys, null, 2));
}
