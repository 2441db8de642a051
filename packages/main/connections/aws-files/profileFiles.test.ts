import {
  chmodSync,
  lstatSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { createAwsProfile } from './createProfile.ts';
import { deleteAwsProfileFiles } from './deleteProfile.ts';
import { readFileToChange, replaceFiles } from './replaceFiles.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'aws-files-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const write = (name: string, text: string) => writeFileSync(join(folder, name), text, 'latin1');
const read = (name: string) => readFileSync(join(folder, name), 'latin1');
const create = (changes: object = {}) =>
  createAwsProfile(folder, {
    profileName: 'my dev',
    accessKey: 'AKIANEW',
    secretKey: 'new/secret+1=',
    region: 'eu-west-1',
    ...changes,
  });
const newKeys = 'aws_access_key_id=AKIANEW\naws_secret_access_key=new/secret+1=\n';

const others = `; written by hand
[prod]   # the shop
aws_access_key_id = AKIAPROD
aws_secret_access_key = prod/secret

[profile "other one"]
Region=us-east-2 # close
s3 =
  region = nested
    max_concurrent_requests = 20
[sso-session corp]
sso_region = us-east-1

[default]
output = json
# the end
`;

describe('a new profile', () => {
  it.each([
    ['a plain file', others],
    ['Windows line ends', others.replaceAll('\n', '\r\n')],
    ['no line feed at the end', others.trimEnd()],
    ['a byte order mark', `\xef\xbb\xbf${others}`],
    ['a byte order mark before the first section', '\xef\xbb\xbf[a]\r\nregion = x'],
    ['another encoding than UTF-8', `# Schl\xfcssel\n${others}`],
    ['an empty file', ''],
  ])('comes last and leaves no trace when it is deleted: %s', (_, text) => {
    write('credentials', text);
    write('config', text);
    expect(create()).toEqual({ success: true });

    const lineEnd = text.includes('\r\n') ? '\r\n' : '\n';
    const isOpen = text !== '' && !text.endsWith('\n');
    const grown = (section: string) =>
      isOpen
        ? `${text}${lineEnd}${section.trimEnd().replaceAll('\n', lineEnd)}`
        : text + section.replaceAll('\n', lineEnd);
    expect(read('credentials')).toBe(grown(`[my dev]\n${newKeys}`));
    expect(read('config')).toBe(grown('[profile "my dev"]\nregion = eu-west-1\n'));

    expect(deleteAwsProfileFiles(folder, 'my dev')).toEqual({
      removedCredentials: true,
      removedConfig: true,
    });
    expect([read('credentials'), read('config')]).toEqual([text, text]);
  });

  it('gets new files that only their owner can read', () => {
    const nested = join(folder, 'home', '.aws');
    const profile = { profileName: 'team.prod', accessKey: 'A', secretKey: 'é', region: '' };
    expect(createAwsProfile(nested, { ...profile, sessionToken: 'T' })).toEqual({ success: true });
    const file = join(nested, 'credentials');
    expect(readFileSync(file, 'utf8')).toBe(
      '[team.prod]\naws_access_key_id=A\naws_secret_access_key=é\naws_session_token=T\n',
    );
    expect(statSync(file).mode & 0o777).toBe(0o600);
    expect(readdirSync(nested)).toEqual(['credentials']);
  });

  it('takes the place of an older one, whose comments stay', () => {
    write(
      'credentials',
      `[a]\nx = 1\n[my   dev] # mine\n# rotated in May\naws_access_key_id = OLD\naws_session_token = OLD\n  more\naws_secret_access_key = OLD\nrole_arn = R\n\n# next\n[b]\ny = 2\n`,
    );
    write(
      'config',
      '[profile "my dev"]\ns3 =\n  region = nested\noutput = json\n[profile z]\nregion = z\n[profile my dev]\n  s3 =\n    region = nested\n  region = old # far\n  retry_mode = standard\n',
    );
    expect(create()).toEqual({ success: true });
    expect(read('credentials')).toBe(
      `[a]\nx = 1\n[my   dev] # mine\n# rotated in May\n${newKeys}\n# next\n[b]\ny = 2\n`,
    );
    expect(read('config')).toBe(
      '[profile "my dev"]\nregion = eu-west-1\ns3 =\n  region = nested\noutput = json\n[profile z]\nregion = z\n[profile my dev]\n  s3 =\n    region = nested\n  region = eu-west-1\n  retry_mode = standard\n',
    );
  });

  it.each([
    { secretKey: 'x\n[default]\ncredential_process = evil' },
    { sessionToken: 'x\rcredential_process = evil' },
    { region: 'x\u2028y' },
    { accessKey: '\0' },
    { accessKey: 7 },
    { secretKey: '' },
    { profileName: 'dev ' },
    { profileName: '[dev]' },
    { profileName: 'a'.repeat(129) },
  ])('is refused with %j', (changes) => {
    expect(create(changes)).toEqual({ success: false, error: expect.any(String) });
    expect(readdirSync(folder)).toEqual([]);
  });

  it('is refused when a file is there but cannot be read', () => {
    mkdirSync(join(folder, 'credentials'));
    expect(create()).toMatchObject({ success: false, code: 'EISDIR' });
    expect(readdirSync(folder)).toEqual(['credentials']);
  });
});

it.each([
  ['a plain name', 'dev', '[profile dev]\na=1\n[profile "dev"]\nb=1\n[dev]\nc=1\n', '[dev]\nc=1\n'],
  ['a name with a space', 'my dev', '[profile my  dev]\na=1\n[x]\n[profile "my dev"]\nb=1', '[x]'],
  ['the default', 'default', '[default]\na=1\n[profile default]\nb=1\n', '[profile default]\nb=1\n'],
  ['a section before what only resembles one', 'dev', '[profile dev]\na=1\n[x] y\nb=1\n', '[x] y\nb=1\n'],
])('deletes %s from the config file', (_, name, before, after) => {
  write('config', before);
  expect(deleteAwsProfileFiles(folder, name)).toEqual({ removedCredentials: false, removedConfig: true });
  expect([read('config'), readdirSync(folder)]).toEqual([after, ['config']]);
});

it('keeps links and permissions', () => {
  mkdirSync(join(folder, 'dotfiles'));
  write('dotfiles/aws', others);
  chmodSync(join(folder, 'dotfiles', 'aws'), 0o640);
  symlinkSync(join('dotfiles', 'aws'), join(folder, 'credentials'));
  symlinkSync(join('dotfiles', 'new'), join(folder, 'config'));
  expect(create()).toEqual({ success: true });
  deleteAwsProfileFiles(folder, 'my dev');
  expect([read('dotfiles/aws'), read('dotfiles/new')]).toEqual([others, '']);
  expect(statSync(join(folder, 'credentials')).mode & 0o777).toBe(0o640);
  for (const name of ['credentials', 'config'])
    expect(lstatSync(join(folder, name)).isSymbolicLink()).toBe(true);
});

it('keeps what another program writes meanwhile, and then changes no file', () => {
  write('config', 'old config');
  write('credentials', 'old keys');
  const files = ['config', 'credentials'].map((name) => ({
    ...readFileToChange(join(folder, name)),
    newText: 'new',
  }));
  write('credentials', 'keys of the other program');
  expect(() => replaceFiles(files, 'deleting')).toThrow(
    `AWS file changed while deleting the profile: ${join(folder, 'credentials')}`,
  );
  expect([read('config'), read('credentials')]).toEqual(['old config', 'keys of the other program']);
  expect(readdirSync(folder)).toEqual(['config', 'credentials']);
});

it('removes the staged files of a process that was killed', () => {
  const staged = (at: number) => `.credentials.17.${at}.0a1b.rollback`;
  const recent = staged(Date.now());
  write(staged(Date.now() - 120_000), 'keys');
  write(recent, 'keys');
  create({ region: '' });
  expect(readdirSync(folder).sort()).toEqual([recent, 'credentials']);
});
