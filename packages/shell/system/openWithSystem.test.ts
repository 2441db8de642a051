/*
 * Checks how addresses and paths are handed to the system's programs. The first tests record the
 * command lines through a mock `run` and check that unsuitable input starts nothing. The last
 * group starts real processes: small shell scripts that come first on the `PATH` and log what they
 * are given. The tests share a temporary folder and a file with an awkward name.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join, win32 } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createSystemOpener } from './openWithSystem.ts';

let folder: string;
let file: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'open-'));
  // Blanks, a comma, quotation marks and signs that a shell or a list of addresses would read in
  // its own way. The file has to exist, as missing paths are refused.
  file = join(folder, "a, b & $(c) %PATH% 'ü'.txt");
  writeFileSync(file, '');
});
// Also undoes the fake timers of a test that failed before it could do so itself.
afterEach(() => {
  vi.unstubAllEnvs();
  vi.useRealTimers();
  rmSync(folder, { recursive: true, force: true });
});

const URL_ASKED = 'mailto:a@b.c?subject=x" & calc "ü';
/**
 * The same address once encoded: `"` becomes `%22`, a blank `%20` and `ü` its two UTF-8 bytes
 * `%C3%BC`, while `&` stays.
 */
const URL_GIVEN = 'mailto:a@b.c?subject=x%22%20&%20calc%20%22%C3%BC';

describe('the command lines', () => {
  async function commandLines(platform: NodeJS.Platform): Promise<unknown[]> {
    const runs: unknown[] = [];
    // Records just the arguments passed, so a run without options shows up as a pair and one with
    // options as a triple.
    const opener = createSystemOpener({ platform, run: async (...run) => void runs.push(run) });
    await opener.openExternal(URL_ASKED);
    await opener.openPath(file);
    await opener.showItemInFolder(file);
    return runs;
  }

  test('on macOS', async () => {
    expect(await commandLines('darwin')).toEqual([
      ['open', [URL_GIVEN]],
      ['open', [file]],
      ['open', ['-R', file]],
    ]);
  });

  test('on Windows', async () => {
    // An unusual folder shows that the programs' paths follow this variable.
    vi.stubEnv('SystemRoot', 'D:\\Windows');
    const path = win32.resolve(file);
    // Goes with the paths for Explorer, whose quotation marks are already part of the argument.
    const asTheyStand = { verbatim: true, anyExitCode: true };
    expect(await commandLines('win32')).toEqual([
      ['D:\\Windows\\System32\\rundll32.exe', ['url.dll,FileProtocolHandler', URL_GIVEN]],
      ['D:\\Windows\\explorer.exe', [`"${path}"`], asTheyStand],
      ['D:\\Windows\\explorer.exe', [`/select,"${path}"`], asTheyStand],
    ]);
  });
});

test('what is no absolute address or existing absolute path starts no program', async () => {
  const run = vi.fn();
  const { openExternal, openPath, showItemInFolder } = createSystemOpener({ platform: 'linux', run });
  // A program could take the last two for an option and a local path.
  for (const url of ['', 'example.com', '--help', '/etc/passwd']) {
    await expect(openExternal(url)).rejects.toThrow('not an absolute URL');
  }
  for (const open of [openPath, showItemInFolder]) {
    // Nothing is expanded or converted: neither the home folder's `~` nor a `file:` address counts
    // as a path.
    for (const path of ['', '-R', 'a.txt', '~/a.txt', 'file:///etc']) {
      await expect(open(path)).rejects.toThrow('is not an absolute path');
    }
    await expect(open(join(folder, 'gone'))).rejects.toThrow('does not exist');
  }
  expect(run).not.toHaveBeenCalled();
});

describe.skipIf(process.platform === 'win32')('with stand-ins for the Linux programs', () => {
  // Created without `run`, so it really starts what it finds on the `PATH`.
  const opener = createSystemOpener({ platform: 'linux' });
  const log = () => readFileSync(join(folder, 'log'), 'utf8').trimEnd().split('\n');

  /** Puts a program first on the PATH that notes its arguments, each on a line, and goes on as told. */
  function standIn(program: string, then: string): void {
    const programs = join(folder, 'bin');
    mkdirSync(programs, { recursive: true });
    const script = `#!/bin/sh\nprintf '%s\\n' ${program} "$@" >> '${folder}/log'\n${then}\n`;
    writeFileSync(join(programs, program), script, { mode: 0o755 });
    // The system's folders stay on the `PATH` for what the scripts themselves need, such as
    // `sleep`.
    vi.stubEnv('PATH', `${programs}${delimiter}/usr/bin${delimiter}/bin`);
  }

  test('an address and a path arrive as one argument each', async () => {
    standIn('xdg-open', 'exit 0');
    await opener.openExternal(URL_ASKED);
    await opener.openPath(file);
    expect(log()).toEqual(['xdg-open', URL_GIVEN, 'xdg-open', file]);
  });

  test('the file manager is asked to show a file, and without one its folder opens', async () => {
    standIn('xdg-open', 'exit 0');
    standIn('dbus-send', 'exit 0');
    await opener.showItemInFolder(file);
    // The comma has to become `%2C`, because `dbus-send` splits an array's elements at commas. The
    // `%` itself becomes `%25`.
    const name = "a%2C%20b%20&%20$(c)%20%25PATH%25%20'%C3%BC'.txt";
    expect(log().slice(-3)).toEqual([
      'org.freedesktop.FileManager1.ShowItems',
      `array:string:file://${folder}/${name}`,
      'string:',
    ]);
    // Fails as if no file manager had answered, so the folder is opened instead of the file being
    // shown.
    standIn('dbus-send', 'exit 1');
    await opener.showItemInFolder(file);
    expect(log().slice(-2)).toEqual(['xdg-open', folder]);
  });

  test('a failure is told', async () => {
    standIn('xdg-open', 'exit 3');
    await expect(opener.openPath(file)).rejects.toThrow('xdg-open could not open it (exit code 3)');
    // Now there is no `xdg-open` to find, which is told apart from one that ran and failed.
    vi.stubEnv('PATH', '/nowhere');
    await expect(opener.openPath(file)).rejects.toThrow('xdg-open could not be started');
  });

  test('a program that stays open counts as opened, and keeps nobody alive', async () => {
    // `$$` is the shell's process id, and `exec` lets `sleep` keep it, so the logged id is the one
    // to kill.
    standIn('xdg-open', `echo $$ >> '${folder}/log'; exec sleep 60`);
    const started = async (count: number) => {
      // Each start logs three lines: the program, the address and the process id. Until the first
      // one the log may not exist.
      await expect.poll(() => existsSync(join(folder, 'log')) && log().length).toBe(count * 3);
      return Number(log().at(-1));
    };
    // Only `setTimeout` is faked, so the process really starts while the opener's wait is skipped.
    // The clock moves right after the call, so the opener must have set its timer by the time
    // `openExternal` returns.
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    const opening = opener.openExternal('https://example.com/');
    vi.advanceTimersByTime(2000);
    await opening;
    vi.useRealTimers();
    process.kill(await started(1));

    const script = `
      import { createSystemOpener } from ${JSON.stringify(import.meta.resolve('./openWithSystem.ts'))};
      createSystemOpener({ platform: 'linux' }).openExternal('https://example.com/');`;
    // Returns once the child has ended. The opened program sleeps for 60 seconds, so a child that
    // waited for it would run into the 30-second limit and fail the test.
    execFileSync(process.execPath, ['--input-type=module', '--eval', script], { timeout: 30_000 });
    process.kill(await started(2));
  });
});
