import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { AwsCredentialIdentity } from '@aws-sdk/types';
import { keysOf } from '../identity/signingCredentials.ts';
import { type IniDocument, type IniSection, parseAwsIni, sectionName } from './ini.ts';

/** The two files that the user shares with the AWS CLI and the AWS clients. */
export interface AwsSharedFiles {
  configPath: string;
  credentialsPath: string;
  config: IniDocument;
  credentials: IniDocument;
  /** Whether the file could be read; it counts as empty otherwise. */
  configExists: boolean;
  credentialsExists: boolean;
}

type AwsSharedFilePaths = Pick<AwsSharedFiles, 'configPath' | 'credentialsPath'>;

/** Where the AWS tools look for the files. */
export function resolveSharedFilePaths(
  env: NodeJS.ProcessEnv = process.env,
  home = homedir(),
): AwsSharedFilePaths {
  const locate = (given: string | undefined, name: string) =>
    given ? given.replace(/^~(?=[\\/]|$)/, () => home) : join(home, '.aws', name);
  return {
    configPath: locate(env.AWS_CONFIG_FILE, 'config'),
    credentialsPath: locate(env.AWS_SHARED_CREDENTIALS_FILE, 'credentials'),
  };
}

/** Reads the two files as they are now. A path that is not given is where the AWS tools look. */
export function loadAwsSharedFiles(
  paths: { configPath?: string | undefined; credentialsPath?: string | undefined } = {},
  env: NodeJS.ProcessEnv = process.env,
): AwsSharedFiles {
  const usual = resolveSharedFilePaths(env);
  const { configPath = usual.configPath, credentialsPath = usual.credentialsPath } = paths;
  const [config, credentials] = [configPath, credentialsPath].map(readIfPossible);
  return {
    configPath,
    credentialsPath,
    config: config ?? new Map(),
    credentials: credentials ?? new Map(),
    configExists: config !== undefined,
    credentialsExists: credentials !== undefined,
  };
}

/** Reads the AWS files, and fails when one of them is there and cannot be read. */
export function readAwsSharedFiles(): AwsSharedFiles {
  const files = loadAwsSharedFiles();
  for (const path of [files.configPath, files.credentialsPath]) readAwsFile(path);
  return files;
}

function readIfPossible(path: string): IniDocument | undefined {
  try {
    return readAwsFile(path);
  } catch {
    return undefined;
  }
}

/** Reads one of the files; nothing when there is none. Fails when it is there but cannot be read. */
export function readAwsFile(path: string): IniDocument | undefined {
  try {
    return parseAwsIni(readFileSync(path, 'utf8'));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}

/** The section of the config file that holds a profile's settings. */
export function configSectionFor(
  { config }: Pick<AwsSharedFiles, 'config'>,
  profileName: string,
): IniSection | undefined {
  if (profileName === 'default' && config.has('default')) return config.get('default');
  const name = sectionName(profileName);
  for (const [header, section] of config) if (profileOfHeader(header) === name) return section;
  return undefined;
}

/** A profile's values from both files; those of the credentials file win. */
export function mergedProfile(
  files: Pick<AwsSharedFiles, 'config' | 'credentials'>,
  profileName: string,
): IniSection | undefined {
  const config = configSectionFor(files, profileName);
  const credentials = files.credentials.get(sectionName(profileName));
  return config || credentials ? { ...config, ...credentials } : undefined;
}

/** The access keys that stand in a profile itself. Some tools write their names as in code. */
export function accessKeysOf(section: IniSection = {}): AwsCredentialIdentity | undefined {
  const accessKeyId = section.aws_access_key_id || section.awsaccesskeyid;
  const secretAccessKey = section.aws_secret_access_key || section.awssecretaccesskey;
  const sessionToken = section.aws_session_token || section.awssessiontoken;
  if (!accessKeyId || !secretAccessKey) return undefined;
  return keysOf({ accessKeyId, secretAccessKey, sessionToken });
}

/** The names of all profiles, "default" first and the others by the alphabet. */
export function listProfileNames({ config, credentials }: Pick<AwsSharedFiles, 'config' | 'credentials'>) {
  const names = [
    ...credentials.keys(),
    ...[...config.keys()].map((header) => (header === 'default' ? header : profileOfHeader(header))),
  ];
  return [...new Set(names)]
    .filter((name): name is string => Boolean(name))
    .sort((a, b) => Number(b === 'default') - Number(a === 'default') || a.localeCompare(b));
}

/** The profile that a `profile NAME` section of the config file is for. */
function profileOfHeader(header: string): string | undefined {
  return header.startsWith('profile ') ? unquote(header.slice('profile '.length)) : undefined;
}

/** Takes off one pair of double quotes. */
export function unquote(text: string): string {
  return text.trim().replace(/^"(.*)"$/, '$1');
}
