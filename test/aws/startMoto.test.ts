/*
 * Checks that moto does not outlive the process that started it, and that an absent program is
 * named in the error. The first test runs startMoto in a Node.js process of its own, because it
 * has to kill the starter and live on to look.
 */
import { spawn } from 'node:child_process';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startMoto } from './startMoto.ts';

test('moto ends with its starter, even when that is killed', async () => {
  const script = `import { startMoto } from '${new URL('startMoto.ts', import.meta.url)}';
    console.log((await startMoto()).endpoint);`;
  const starter = spawn(process.execPath, ['--input-type=module', '--eval', script]);
  onTestFinished(() => void starter.kill('SIGKILL'));
  const [endpoint] = await starter.stdout.setEncoding('utf8').take(1).toArray();
  expect((await fetch(endpoint)).ok).toBe(true);
  // SIGKILL leaves the starter no time to call stop, so moto has to notice the loss by itself.
  starter.kill('SIGKILL');
  await vi.waitFor(() => expect(fetch(endpoint)).rejects.toThrow('fetch failed'), 5000);
});

test('says what is missing', async () => {
  await expect(startMoto('no-such-program')).rejects.toThrow('The local AWS needs no-such-program');
});
