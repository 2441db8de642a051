/*
 * Checks how the AWS files are parsed, where they are looked for, and how a profile's values from
 * both are combined. The parser is tested on plain strings, the rest on files in a temporary
 * folder that is removed after the test.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { parseAwsIni } from './ini.ts';
import {
  configSectionFor,
  listProfileNames,
  loadAwsSharedFiles,
  mergedProfile,
  resolveSharedFilePaths,
} from './sharedFiles.ts';

// The cases cover, in turn, spaces and comments around a header, lines that give no value,
// comments inside values, and a section that appears twice, whose values are merged with the later
// one winning. The last has nested values: they get the parent's name as a prefix only when the
// parent is empty, so `e` under `d = 3` stays plain.
it.each([
  ['[profile  my  dev ] ; mine\r\nRegion = x\r\n', { 'profile my dev': { region: 'x' } }],
  ['a = 1\n[b]\n# c = 1\n ; d = 1\n= e\nf\ng=h=i', { b: { g: 'h=i' } }],
  ['[a]\nb = c;d\ne = f ;g\nh = #i\n', { a: { b: 'c;d', e: 'f', h: '' } }],
  ['[a]\nb = 1\nc = 1\n[d]\n[a]\nc = 2\n', { a: { b: '1', c: '2' }, d: {} }],
  [
    '[a]\ns3 =\n  b = 1\n\n  c = 2\nd = 3\n  e = 4\n[f]\n  s3 =\n    g = 5\n  h = 6\n',
    { a: { s3: '', 's3.b': '1', 's3.c': '2', d: '3', e: '4' }, f: { s3: '', 's3.g': '5', h: '6' } },
  ],
])('reads %j', (text, document) => {
  expect(Object.fromEntries(parseAwsIni(text))).toEqual(document);
});

it('finds the files where the AWS tools do', () => {
  const home = join('/home', 'me');
  const usual = {
    configPath: join(home, '.aws', 'config'),
    credentialsPath: join(home, '.aws', 'credentials'),
  };
  // An empty variable counts as one that is not set.
  expect(resolveSharedFilePaths({ AWS_CONFIG_FILE: '' }, home)).toEqual(usual);
  // Only a tilde at the very start stands for the home folder.
  expect(
    resolveSharedFilePaths({ AWS_CONFIG_FILE: '~/a', AWS_SHARED_CREDENTIALS_FILE: '/~b' }, home),
  ).toEqual({ configPath: `${home}/a`, credentialsPath: '/~b' });
});

it('puts a profile together from both files', () => {
  const folder = mkdtempSync(join(tmpdir(), 'aws-files-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const credentialsPath = join(folder, 'credentials');
  const env = { AWS_CONFIG_FILE: join(folder, 'config') };
  // Starts with a byte order mark, which must not hide the first section. The config file does not
  // exist yet.
  writeFileSync(credentialsPath, '\ufeff[my dev]\naws_access_key_id = A\noutput = text\n[10]\n[b]\n');
  expect(loadAwsSharedFiles({ credentialsPath }, env)).toMatchObject({
    configExists: false,
    credentialsExists: true,
  });
  writeFileSync(
    env.AWS_CONFIG_FILE,
    '[profile "my dev"]\nregion = x\noutput = json\n[b]\nregion = y\n[profile default]\nregion = z\n[profile Ä]\n[profile z]\n',
  );
  const files = loadAwsSharedFiles({ credentialsPath }, env);
  expect(mergedProfile(files, 'my dev')).toEqual({ aws_access_key_id: 'A', output: 'text', region: 'x' });
  expect(configSectionFor(files, 'default')).toEqual({ region: 'z' });
  // Outside of the credentials file a bare name is no profile's.
  expect([configSectionFor(files, 'b'), mergedProfile(files, 'c')]).toEqual([undefined, undefined]);
  // `b` is listed because of the credentials file alone. '10' stays in its alphabetical place, and
  // Ä sorts before b, where plain character codes would put it after z.
  expect(listProfileNames(files)).toEqual(['default', '10', 'Ä', 'b', 'my dev', 'z']);
});
