import { chmodSync, existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { AwsCli, getAwsCliCandidates } from './awsCli.ts';

const advice = 'or install AWS CLI v2.32.0 or later, then select Check Version.';
const missing = `AWS CLI could not be found. Repair Corvane ${advice}`;
const broken = `AWS CLI was found but could not run successfully. Repair Corvane ${advice}`;

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'aws-cli-'));
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  rmSync(folder, { recursive: true, force: true });
});

/** Puts a program `aws` into a folder of its own, which it answers. */
function install(name: string, script: string): string {
  mkdirSync(join(folder, name), { recursive: true });
  writeFileSync(join(folder, name, 'aws'), `#!/bin/sh\necho run >> '${folder}/${name}/runs'\n${script}\n`);
  chmodSync(join(folder, name, 'aws'), 0o755);
  return join(folder, name);
}

const prints = (version: string) => `echo 'aws-cli/${version} Python/3.13 Linux/6.1 exe/x86_64'`;

const finder = (...path: string[]) =>
  new AwsCli({
    packaged: false,
    resourcesFolder: folder,
    env: { PATH: [...path, '/usr/bin', '/bin'].join(':') },
  });

describe('the candidates', () => {
  test('on Windows come from the usual folders, each once, whatever the case of names', () => {
    const env = {
      PROGRAMFILES: 'C:\\Program Files',
      ProgramW6432: 'c:\\program files',
      'ProgramFiles(x86)': 'relative',
      LocalAppData: 'C:\\Users\\dev\\AppData\\Local',
    };
    expect(
      getAwsCliCandidates({ platform: 'win32', packaged: true, resourcesFolder: 'D:\\app', env }),
    ).toEqual([
      'D:\\app\\aws-cli\\aws.exe',
      'c:\\program files\\Amazon\\AWSCLIV2\\aws.exe',
      'C:\\Users\\dev\\AppData\\Local\\Programs\\Amazon\\AWSCLIV2\\aws.exe',
    ]);
  });

  test('elsewhere come from fixed places and then from PATH, of which relative folders do not count', () => {
    const here = install('here', '');
    const env = { PATH: `.:bin::/usr/local/bin:"${here}":${folder}/empty` };
    const surroundings = { platform: 'darwin', packaged: false, resourcesFolder: '/app', env } as const;
    const fixed = ['/usr/local/bin/aws', '/opt/homebrew/bin/aws', '/usr/bin/aws'];
    expect(getAwsCliCandidates(surroundings)).toEqual([...fixed, join(here, 'aws')]);
    expect(getAwsCliCandidates({ ...surroundings, packaged: true })[0]).toBe('/app/aws-cli/dist/aws');
  });
});

const installed = ['/usr/local/bin/aws', '/opt/homebrew/bin/aws', '/usr/bin/aws'].some(existsSync);

describe.skipIf(installed || process.platform === 'win32')('the search', () => {
  test.each([
    ['nothing', [], missing],
    [
      '2.31.9',
      [prints('2.31.9')],
      'AWS CLI 2.31.9 is too old for browser login. Install v2.32.0 or later, then select Check Version.',
    ],
    ['an old one and one that fails', [prints('1.44.0'), 'exit 1'], broken],
    ['a version that runs into other characters', [prints('2.32.0-dev')], broken],
    ['endless output', ['yes'], broken],
  ])('of %s says what to do', async (_, scripts, message) => {
    const path = scripts.map((script, index) => install(`${index}`, script));
    await expect(finder(...path).resolveAwsCli()).rejects.toThrow(new Error(message));
  });

  test('passes over what is broken or old, runs once for all who ask, and again when the program is gone', async () => {
    const good = install('good', prints('2.32.0'));
    const other = install('other', prints('3.0.0'));
    const cli = finder(install('broken', 'exit 1'), install('old', prints('1.45.11')), good, other);
    expect(cli.getAwsCliPath()).toBe('aws');
    const found = { path: join(good, 'aws'), version: '2.32.0' };
    expect(await Promise.all([cli.resolveAwsCli(), cli.resolveAwsCli(true)])).toEqual([found, found]);
    expect(await cli.resolveAwsCli()).toEqual(found);
    expect(cli.getAwsCliPath()).toBe(found.path);

    rmSync(good, { recursive: true });
    expect(await cli.resolveAwsCli()).toEqual({ path: join(other, 'aws'), version: '3.0.0' });
    rmSync(other, { recursive: true });
    await expect(cli.resolveAwsCli(true)).rejects.toThrow(broken);
    expect(cli.getAwsCliPath()).toBe('aws');
  });

  test('gives each program three seconds and all of them ten', async () => {
    const names = ['1', '2', '3', '4', '5'];
    const hanging = names.map((name) => install(name, 'sleep 60 & wait'));
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
    const search = finder(...hanging, install('good', prints('2.32.0'))).resolveAwsCli();
    const refused = expect(search).rejects.toThrow(broken);
    for (const [index, wait] of [3000, 3000, 3000, 1000].entries()) {
      while (!existsSync(join(folder, names[index]!, 'runs'))) await new Promise(setImmediate);
      vi.advanceTimersByTime(wait);
    }
    await refused;
    expect(existsSync(join(folder, '5', 'runs'))).toBe(false);
    expect(console.warn).toHaveBeenLastCalledWith(
      '[AWS CLI] Discovery time limit reached',
      expect.anything(),
    );
  });
});
