import { existsSync } from 'node:fs';
import { posix, win32 } from 'node:path';
import { startProgram } from './programs/runningProgram.ts';
import { searchPath } from './searchPath.ts';

export interface AwsCliSurroundings {
  platform: NodeJS.Platform;
  /** An installed program brings an AWS CLI of its own along, below its resources folder. */
  packaged: boolean;
  resourcesFolder: string;
  env: NodeJS.ProcessEnv;
}

/** An AWS CLI that has run and is new enough. */
interface AwsCliChoice {
  path: string;
  version: string;
}

const messages = {
  broken:
    'AWS CLI was found but could not run successfully. Repair Corvane or install AWS CLI v2.32.0 or later, then select Check Version.',
  outdated: (version: string) =>
    `AWS CLI ${version} is too old for browser login. Install v2.32.0 or later, then select Check Version.`,
  missing:
    'AWS CLI could not be found. Repair Corvane or install AWS CLI v2.32.0 or later, then select Check Version.',
};

/** Finds the AWS CLI that can sign in through the browser, and remembers it for the whole run. */
export class AwsCli {
  readonly #surroundings: AwsCliSurroundings;
  #choice: AwsCliChoice | undefined;
  #probe: Promise<AwsCliChoice> | undefined;

  constructor(
    surroundings: Pick<AwsCliSurroundings, 'packaged' | 'resourcesFolder'> & Partial<AwsCliSurroundings>,
  ) {
    this.#surroundings = { platform: process.platform, env: process.env, ...surroundings };
  }

  /** Rejects with a sentence for the user. Only a forced check looks again when a choice has been made. */
  async resolveAwsCli(forceCheck = false): Promise<AwsCliChoice> {
    if (this.#probe) return this.#probe;
    if (!forceCheck && this.#choice && existsSync(this.#choice.path)) return this.#choice;
    this.#choice = undefined;
    this.#probe = probe(this.#surroundings).finally(() => {
      this.#probe = undefined;
    });
    this.#choice = await this.#probe;
    return this.#choice;
  }

  /** The program to run, without looking whether it works. */
  getAwsCliPath(): string {
    if (this.#choice) return this.#choice.path;
    const own = ownAwsCli(this.#surroundings);
    return this.#surroundings.packaged && existsSync(own) ? own : 'aws';
  }
}

function ownAwsCli({ platform, resourcesFolder }: AwsCliSurroundings): string {
  return platform === 'win32'
    ? win32.join(resourcesFolder, 'aws-cli', 'aws.exe')
    : posix.join(resourcesFolder, 'aws-cli', 'dist', 'aws');
}

/** Where an AWS CLI may be, the one to prefer first. */
export function getAwsCliCandidates(surroundings: AwsCliSurroundings): string[] {
  const { platform, packaged, env } = surroundings;
  const own = packaged ? [ownAwsCli(surroundings)] : [];
  if (platform !== 'win32') {
    const usual = ['/usr/local/bin/aws', '/opt/homebrew/bin/aws', '/usr/bin/aws'];
    return [...new Set([...own, ...usual, ...searchPath(env.PATH, posix, 'aws')])];
  }
  const variable = (name: string) =>
    Object.entries(env).find(([key]) => key.toLowerCase() === name.toLowerCase())?.[1];
  const installed = (name: string, ...folders: string[]) => {
    const folder = variable(name);
    return folder && win32.isAbsolute(folder)
      ? [win32.join(folder, ...folders, 'Amazon', 'AWSCLIV2', 'aws.exe')]
      : [];
  };
  const candidates = [
    ...own,
    ...['ProgramW6432', 'ProgramFiles', 'ProgramFiles(x86)'].flatMap((name) => installed(name)),
    ...installed('LOCALAPPDATA', 'Programs'),
    ...searchPath(variable('PATH'), win32, 'aws.exe'),
  ];
  const lowerCase = candidates.map((path) => path.toLowerCase());
  return candidates.filter((_, index) => lowerCase.indexOf(lowerCase[index]!) === index);
}

async function probe(surroundings: AwsCliSurroundings): Promise<AwsCliChoice> {
  // On Windows a program that is scanned at its first start can take long.
  const [timeForOne, timeForAll] = surroundings.platform === 'win32' ? [15_000, 60_000] : [3000, 10_000];
  const deadline = Date.now() + timeForAll;
  let broken = false;
  let outdated: string | undefined;
  for (const path of getAwsCliCandidates(surroundings).filter((candidate) => existsSync(candidate))) {
    const timeLimit = Math.min(timeForOne, deadline - Date.now());
    if (timeLimit <= 0) {
      console.warn('[AWS CLI] Discovery time limit reached', { path });
      broken = true;
      break;
    }
    const { version, durationMs } = await askVersion(path, surroundings.env, timeLimit);
    if (!version) {
      broken = true;
    } else if (knowsBrowserLogin(version)) {
      console.log('[AWS CLI] Selected runtime', { path, version, durationMs });
      return { path, version };
    } else {
      console.warn('[AWS CLI] Unsupported version', { path, version, durationMs });
      outdated = version;
    }
  }
  if (broken) throw new Error(messages.broken);
  throw new Error(outdated ? messages.outdated(outdated) : messages.missing);
}

/** Logs why there is no version, but nothing that the program has printed. */
async function askVersion(program: string, env: NodeJS.ProcessEnv, timeLimit: number) {
  const start = Date.now();
  const run = startProgram({ program, args: ['--version'], env, timeLimit, outputLimit: 65_536 });
  const { outcome, stdout, stderr, code, signal } = await run.finished;
  const durationMs = Date.now() - start;
  if (outcome !== 'succeeded') {
    const why = { code, signal, outcome: outcome === 'timed-out' ? outcome : 'failed' };
    console.warn('[AWS CLI] Probe failed', { path: program, durationMs, timeLimit, ...why });
    return { durationMs };
  }
  const version = /\baws-cli\/(\d+\.\d+\.\d+)(?!\S)/.exec(`${stdout}\n${stderr}`)?.[1];
  if (!version) console.warn('[AWS CLI] Unrecognized version output', { path: program, durationMs });
  return { version, durationMs };
}

function knowsBrowserLogin(version: string): boolean {
  const [major = 0, minor = 0] = version.split('.').map(Number);
  return major > 2 || (major === 2 && minor >= 32);
}
