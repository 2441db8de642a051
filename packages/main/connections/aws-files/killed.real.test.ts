import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';

/** Makes and deletes a profile until it is killed. */
const program = `
  import { createAwsProfile } from ${JSON.stringify(import.meta.resolve('./createProfile.ts'))};
  import { deleteAwsProfileFiles } from ${JSON.stringify(import.meta.resolve('./deleteProfile.ts'))};
  const [, folder] = process.argv;
  console.log('ready');
  console.log = () => {};
  for (;;) {
    const profile = { profileName: 'dev', accessKey: 'AKIADEV', secretKey: 'secret', region: 'eu-west-1' };
    if (!createAwsProfile(folder, profile).success) process.exit(1);
    deleteAwsProfileFiles(folder, 'dev');
  }
`;

it('leaves both files whole when the process is killed in the middle', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'aws-files-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  // Large enough that writing takes a while.
  const sections = (header: string) =>
    Array.from(
      { length: 40 },
      (_, index) => `# ${'long '.repeat(2_000)}\r\n[${header}${index}]\r\nkey = value\r\n`,
    );
  const files = {
    credentials: { text: sections('p').join(''), added: /\[dev\]\r\naws_access_key_id=.*\r\n.*=secret\r\n$/ },
    config: { text: sections('profile p').join(''), added: /\[profile dev\]\r\nregion = eu-west-1\r\n$/ },
  };
  for (const [name, { text }] of Object.entries(files)) writeFileSync(join(folder, name), text);
  const seen = new Set<string>();
  const check = () => {
    const states = Object.entries(files).map(([name, { text, added }]) => {
      const now = readFileSync(join(folder, name), 'utf8');
      if (now.replace(added, '') !== text) throw new Error(`The ${name} file is broken.`);
      return now === text ? 'without' : 'with';
    });
    seen.add(states.join());
  };

  // A busy machine needs more than ten rounds until a kill has hit a moment that matters.
  const hasHitOne = () => seen.size > 1 && readdirSync(folder).length > 2;
  for (let round = 0; round < 10 || (round < 50 && !hasHitOne()); round++) {
    const child = spawn(process.execPath, ['--input-type=module', '-e', program, folder], {
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    const exited = once(child, 'exit');
    try {
      await once(child.stdout, 'data');
      // Whatever is there at any moment is what a kill at that moment would leave.
      for (const end = performance.now() + Math.random() * 200; performance.now() < end; ) check();
    } finally {
      child.kill('SIGKILL');
      expect(await exited).toEqual([null, 'SIGKILL']);
    }
    check();
  }
  // That only one of the files has the profile lasts for a moment that may never be seen.
  expect(seen.size, 'states that the files were in').toBeGreaterThan(1);
  expect(readdirSync(folder).length, 'files staged when the kill came').toBeGreaterThan(2);
});
