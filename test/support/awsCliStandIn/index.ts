import { createHash, randomUUID } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** What AWS hands out for a login, and whose it is. */
export interface CliLoginKeys {
  arn: string;
  accessKeyId: string;
  secretAccessKey: string;
  sessionToken?: string | undefined;
  /** As text, as the AWS CLI keeps it. */
  expiresAt: string;
}

/** In the environment as AWS_CLI_STAND_IN_FAULT, it makes the stand-in go wrong. */
export type StandInFault =
  | 'login-fails'
  | 'login-needs-no-browser'
  | 'login-hangs'
  | 'login-prints-too-much'
  | 'export-hangs'
  | 'export-incomplete';

/** The resources folder of an installed program that brings a stand-in for AWS CLI 2.32 along. */
export const standInResources = import.meta.dirname;

/** Does what the user does in the browser at the address of a login: signs in, or refuses. */
export async function answerCliLogin(address: string, keys: CliLoginKeys | 'refuse'): Promise<void> {
  const query = new URL(address).searchParams;
  const answer =
    keys === 'refuse'
      ? { error: 'access_denied' }
      : { code: Buffer.from(JSON.stringify(keys)).toString('base64url') };
  const reply = new URLSearchParams({ ...answer, state: query.get('state')! });
  const { status } = await fetch(`${query.get('redirect_uri')}?${reply}`);
  if (status !== 200) throw new Error(`The AWS CLI does not take the answer (${status}).`);
}

/** Where the AWS CLI keeps the keys of a login. */
export function loginFile(cacheFolder: string, arn: string): string {
  return join(cacheFolder, `${createHash('sha256').update(arn).digest('hex')}.json`);
}

/** Does what the AWS CLI does after a login whose configuration is in this folder. */
export function keepCliLogin(
  folder: string,
  { arn, ...accessToken }: CliLoginKeys,
  region = 'us-east-1',
): void {
  const cacheFolder = join(folder, 'cli', 'cache');
  mkdirSync(cacheFolder, { recursive: true });
  const login = JSON.stringify({ accessToken, refreshToken: randomUUID() });
  writeFileSync(loginFile(cacheFolder, arn), login, { mode: 0o600 });
  writeFileSync(join(folder, 'config'), `[default]\nlogin_session = ${arn}\nregion = ${region}\n`);
}

/** Does what the AWS CLI does when it renews a login: its folder then has other keys, perhaps another one's. */
export function renewCliLogin(cacheFolder: string, keys: Omit<CliLoginKeys, 'arn'>): void {
  for (const name of readdirSync(cacheFolder)) {
    const file = join(cacheFolder, name);
    writeFileSync(file, JSON.stringify({ ...JSON.parse(readFileSync(file, 'utf8')), accessToken: keys }));
  }
}
