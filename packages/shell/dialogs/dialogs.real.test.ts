/*
 * Opens real message boxes and choosers in browser windows and checks the answers that Dialogs
 * gives. The windows, the main window and one Dialogs are shared, so the folder used last carries
 * over between tests, while the temporary folder is new for each. `ask` starts a dialog and waits
 * for its page, a `User` sends it keys and clicks through the browser's debugging protocol, and
 * the answer's promise then settles. After each test, the dialog windows have to close before the
 * next one begins.
 */
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { inPage, type TestWindows, testWindows } from '../../../test/support/testWindows.ts';
import type { ShellWindow } from '../windows/window.ts';
import { Dialogs, type MessageBoxOptions } from './dialogs.ts';

/**
 * The dialogs' pages are loaded from the build output, so they have to be built before these tests
 * run.
 */
const pageFolder = join(import.meta.dirname, '..', '..', '..', 'build', 'dialogs');

let shell: TestWindows;
let main: ShellWindow;
let dialogs: Dialogs;
let folder: string;

beforeAll(async () => {
  shell = testWindows();
  main = await shell.open();
  dialogs = new Dialogs(shell.windows, pageFolder, 'linux');
});
afterAll(() => shell[Symbol.asyncDispose]());
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-dialogs-'));
});
afterEach(async () => {
  rmSync(folder, { recursive: true });
  // The windows are read and listened to without an await in between, so none can close unnoticed.
  // A dialog that stays open lets this wait run into its timeout.
  const dialogWindows = shell.windows.all.filter((window) => window !== main);
  await Promise.all(dialogWindows.map((window) => once(window, 'closed')));
});

/**
 * Keys with names of more than one letter; for a single letter, `press` takes the code of its
 * capital, such as 65 for `a`.
 */
const keyCodes: Record<string, number> = {
  Tab: 9,
  Enter: 13,
  Escape: 27,
  Space: 32,
  End: 35,
  Home: 36,
  ArrowLeft: 37,
  ArrowUp: 38,
  ArrowRight: 39,
  ArrowDown: 40,
};
const texts: Record<string, string> = { Enter: '\r', Space: ' ' };
/**
 * Bits of the protocol's modifier field, which `press` adds up: Control and Shift together are 10.
 */
const modifiers: Record<string, number> = { Alt: 1, Control: 2, Shift: 8 };

/** The user in front of a dialog. */
class User {
  readonly window: ShellWindow;

  constructor(window: ShellWindow) {
    this.window = window;
  }

  /** Presses keys one after another, such as `Shift+End`. */
  async press(...keys: string[]): Promise<void> {
    for (const each of keys) {
      // Reversed, the key comes first and what is held follows: `Shift+End` gives the name End,
      // with key code 35 and modifiers 8.
      const [name = '', ...held] = each.split('+').reverse();
      const event = {
        key: name === 'Space' ? ' ' : name,
        code: name,
        windowsVirtualKeyCode: keyCodes[name] ?? name.toUpperCase().charCodeAt(0),
        modifiers: held.reduce((sum, modifier) => sum + modifiers[modifier]!, 0),
      };
      // With Control held no text goes along, or Control+a would be sent as a typed letter too.
      const text = held.includes('Control')
        ? undefined
        : (texts[name] ?? (name.length === 1 ? name : undefined));
      await this.#input('Input.dispatchKeyEvent', { type: 'keyDown', ...event, ...(text && { text }) });
      await this.#input('Input.dispatchKeyEvent', { type: 'keyUp', ...event });
    }
  }

  async type(text: string): Promise<void> {
    // The whole text arrives at once in the field that has the focus, without key events.
    await this.#input('Input.insertText', { text });
  }

  /** Clicks on what shows this text, so many times. */
  async click(text: string, { times = 1, held = 0 } = {}): Promise<void> {
    // Takes the first button or row whose text begins so, waiting until there is one, and aims at
    // its middle.
    const place = (await this.see(`(() => {
      const shown = [...document.querySelectorAll('button, .row')].find((each) => each.textContent.startsWith(${JSON.stringify(text)}));
      if (!shown) return undefined;
      const { x, y, width, height } = shown.getBoundingClientRect();
      return { x: x + width / 2, y: y + height / 2 };
    })()`)) as { x: number; y: number };
    // The count rises with each press: a double click is a press with 1 followed by one with 2, at
    // the same place.
    for (let clickCount = 1; clickCount <= times; clickCount++) {
      const event = { ...place, button: 'left' as const, clickCount, modifiers: held };
      await this.#input('Input.dispatchMouseEvent', { type: 'mousePressed', ...event });
      await this.#input('Input.dispatchMouseEvent', { type: 'mouseReleased', ...event });
    }
  }

  /** Waits until an expression is true in the page, and answers it. */
  see(expression: string): Promise<unknown> {
    // Looks again with every frame. An expression that never becomes true ends in the test's
    // timeout, and one that throws at the first look rejects.
    return inPage(
      this.window,
      `new Promise((resolve) => {
        const look = () => {
          const seen = ${expression};
          if (seen) resolve(seen);
          else requestAnimationFrame(look);
        };
        look();
      })`,
    );
  }

  /** A dialog that is answered by a key or a click closes before the browser has told that it has taken it. */
  async #input(
    ...[method, params]: Parameters<NonNullable<ShellWindow['page']['session']>['send']>
  ): Promise<void> {
    // A key that did not arrive is not reported here; it shows in an answer that fails to come.
    await this.window.page.session?.send(method, params as never).catch(() => {});
  }
}

/** Starts what opens a dialog and waits for it. */
async function ask<Answer>(start: () => Promise<Answer>): Promise<{ user: User; answer: Promise<Answer> }> {
  // Listens before the dialog is started, so that its window cannot open unheard.
  const opened = new Promise<ShellWindow>((resolve) => shell.windows.once('opened', resolve));
  const answer = start();
  const window = await opened;
  await once(window, 'loaded');
  // Lets the page act as focused even when its window is not in front, as with two dialogs at
  // once.
  await window.page.session!.send('Emulation.setFocusEmulationEnabled', { enabled: true });
  const user = new User(window);
  await user.see(`document.querySelector('body:not(.away) main')`);
  // The promise goes back inside an object: returned bare from an async function, it would be
  // awaited here, before the user could answer.
  return { user, answer };
}

describe('a message box', () => {
  // The detail holds markup, the end of a script and the begin of a comment, none of which may
  // take effect in the page. It also holds U+202E, which turns the reading direction, so that
  // `gpj.exe` would look like `exe.jpg`.
  const question: MessageBoxOptions = {
    type: 'warning',
    message: 'Operations are in progress',
    detail: 'There are <b>active</b> uploads.</script><!--\n\u202egpj.exe',
    buttons: ['Cancel', 'Wait', 'Close Anyway'],
    defaultId: 1,
    cancelId: 0,
  };
  const askQuestion = () => ask(() => dialogs.showMessageBox({ ...question, parent: main }));

  // The focus begins on button 1, the default: Tab or ArrowRight leads to 2 and Shift+Tab to 0.
  // Escape gives `cancelId`, wherever the focus is.
  it.each([
    [['Enter'], 1],
    [['Tab', 'Enter'], 2],
    [['Shift+Tab', 'Space'], 0],
    [['ArrowRight', 'Enter'], 2],
    [['Escape'], 0],
  ])('answers the keys %j with %i', async (keys, response) => {
    const { user, answer } = await askQuestion();
    await user.press(...keys);
    expect(await answer).toEqual({ response });
  });

  it('answers a click, shows its text as it is and marks in it as signs, and counts as cancelled when it is closed', async () => {
    const clicked = await askQuestion();
    // The direction mark has become the visible replacement sign; all the rest is shown letter for
    // letter.
    expect(await inPage(clicked.user.window, `document.querySelector('#detail').textContent`)).toBe(
      'There are <b>active</b> uploads.</script><!--\n\ufffdgpj.exe',
    );
    await clicked.user.click('Close Anyway');
    expect(await clicked.answer).toEqual({ response: 2 });

    const closed = await askQuestion();
    // Closing the window without a button counts as `cancelId`, here 0.
    void closed.user.window.close();
    expect(await closed.answer).toEqual({ response: 0 });
  });

  it('is answered once and by itself when its page dies, cannot be shown, or nobody waits for it any more', async () => {
    const dead = await askQuestion();
    // Not awaited, since a page that crashes may never reply to the command.
    dead.user.window.page.session!.send('Page.crash').catch(() => {});
    expect(await dead.answer).toEqual({ response: 0 });

    // The temporary folder holds no dialog pages, so this Dialogs has nothing to show and must
    // answer as cancelled rather than hang or throw.
    const broken = new Dialogs(shell.windows, folder);
    expect(await broken.showMessageBox(question)).toEqual({ response: 0 });
    expect(await broken.showOpenDialog({ select: 'file' })).toEqual({ canceled: true });

    const waiting = new AbortController();
    const forgotten = { ...question, parent: main, signal: waiting.signal };
    const open = await ask(() => dialogs.showMessageBox(forgotten));
    waiting.abort();
    expect(await open.answer).toEqual({ response: 0 });
    // The signal is aborted already, so these calls have to settle with no user to answer them.
    expect(await dialogs.showMessageBox(forgotten)).toEqual({ response: 0 });
    expect(await dialogs.showSaveDialog(forgotten)).toEqual({ canceled: true });
    // The answer may come before the window is gone, hence the poll.
    await expect.poll(() => open.user.window.isDestroyed).toBe(true);

    // A parent of its own, because it is destroyed here and the tests after this one still need
    // `main`.
    const parent = await shell.open();
    const left = await ask(() => dialogs.showMessageBox({ ...question, parent }));
    await parent.close();
    // Closing does not take the parent away while its dialog is open; destroying it does, and the
    // dialog then counts as cancelled.
    expect(parent.isDestroyed).toBe(false);
    await parent.destroy();
    expect(await left.answer).toEqual({ response: 0 });
  });

  it('looks like the main window, at once', async () => {
    const looks: unknown[] = [];
    for (const scheme of ['dark', 'light'] as const) {
      await inPage(main, `void (document.documentElement.style.colorScheme = '${scheme}')`);
      // The main window's scheme becomes known with a delay. A dialog opened before that would
      // have the looks of the scheme before.
      await expect.poll(() => shell.windows.colorScheme).toBe(scheme);
      const { user, answer } = await askQuestion();
      // `fonts.check` is true only when the text needs no font that is still to be loaded, so the
      // first look already has the right letters.
      const look = `(({ color, font }) => [color, document.fonts.check(font)])(getComputedStyle(document.body))`;
      looks.push(await inPage(user.window, look));
      await user.press('Escape');
      await answer;
    }
    // These are text colours, named after the scheme they belong to: the light scheme has the dark
    // text.
    const [light, dark] = ['rgb(23, 32, 35)', 'rgb(230, 236, 236)'];
    expect(looks).toEqual([
      [dark, true],
      [light, true],
    ]);
  });

  it('can be there several times, each with its own answer', async () => {
    const first = await askQuestion();
    // Opened while the first is unanswered; the keys of each user go to that user's own window.
    const second = await askQuestion();
    await first.user.press('Enter');
    expect(await first.answer).toEqual({ response: 1 });
    await second.user.press('Escape');
    expect(await second.answer).toEqual({ response: 0 });
  });
});

describe('a chooser', () => {
  // Windows can have none of these names but the last.
  const odd = ['"quoted" <img src=x>.txt', "it's\na break.txt", 'party 🙂.txt'].slice(
    process.platform === 'win32' ? 2 : 0,
  );

  it('gives several files by keyboard or mouse, whatever they are called', async () => {
    for (const name of [...odd, 'zz other.txt']) writeFileSync(join(folder, name), '');
    // The names stand in the order in which the chooser is expected to list and give them.
    const paths = odd.map((name) => join(folder, name));
    const askFiles = () =>
      ask(() => dialogs.showOpenDialog({ parent: main, select: 'files', defaultPath: folder }));

    const byKeys = await askFiles();
    await byKeys.user.see(`document.querySelector('.row')`);
    // Control+a takes all rows and End goes to the last, `zz other.txt`. ArrowUp steps to the one
    // before it, and Shift+Home selects from there to the first, which leaves `zz` out.
    await byKeys.user.press('Control+a', 'End', 'ArrowUp', 'Shift+Home', 'Enter');
    expect(await byKeys.answer).toEqual({ canceled: false, paths });

    const byMouse = await askFiles();
    await byMouse.user.click('zz');
    for (const name of odd) await byMouse.user.click(name.slice(0, 4), { held: modifiers.Control! });
    // A second click on `zz`, now with Control, takes it out of the selection again.
    await byMouse.user.click('zz', { held: modifiers.Control! });
    await byMouse.user.click('Open');
    expect(await byMouse.answer).toEqual({ canceled: false, paths });
  });

  it('goes to a folder by its typed path, its list or its name, and gives it', async () => {
    mkdirSync(join(folder, 'one', 'two', 'three'), { recursive: true });
    const { user, answer } = await ask(() => dialogs.showOpenDialog({ parent: main, select: 'folder' }));
    const isIn = (name: string) =>
      user.see(`document.querySelector('[aria-current=location]')?.textContent === '${name}'`);
    await user.press('Control+l');
    // Only the begin of `one` is typed; the page has to complete it, separator included, before
    // Enter is pressed.
    await user.type(join(folder, 'on'));
    await user.see(`document.activeElement.value?.endsWith('one/')`);
    await user.press('Enter');
    await isIn('one');
    await user.click('two', { times: 2 });
    await isIn('two');
    // A typed letter finds the row that begins with it, here `three`, and Enter goes into it.
    await user.press('t', 'Enter');
    await isIn('three');
    await user.press('Alt+ArrowUp');
    await isIn('two');
    // Gives the folder that is shown, to which Alt+ArrowUp had led back.
    await user.click('Choose');
    expect(await answer).toEqual({ canceled: false, paths: [join(folder, 'one', 'two')] });
  });

  it('replaces a file only when the user agrees', async () => {
    writeFileSync(join(folder, 'report.csv'), 'old');
    const { user, answer } = await ask(() =>
      dialogs.showSaveDialog({
        parent: main,
        defaultPath: join(folder, 'new.csv'),
        filters: [{ name: 'CSV', extensions: ['csv'] }],
      }),
    );
    // The name is selected up to its extension.
    await user.type('report');
    // Typing replaced only `new`, so the name is now report.csv, which exists, and the page asks
    // first.
    await user.press('Enter');
    await user.see(`document.querySelector('dialog')?.textContent.includes('report.csv')`);
    // Enter alone answers the question with no: it closes, and the chooser stays with nothing
    // settled.
    await user.press('Enter');
    await user.see(`!document.querySelector('dialog')`);
    await user.press('Enter');
    await user.see(`document.querySelector('dialog')`);
    // Consent takes a step to the other button before Enter.
    await user.press('ArrowRight', 'Enter');
    expect(await answer).toEqual({ canceled: false, path: join(folder, 'report.csv') });
  });

  it('keeps a proposed name that its field cannot hold, and begins the next time in the same folder', async () => {
    // The last but one is the name with a line break, which a text field drops. Windows has one
    // name left in the list, so `at(-2)` finds nothing and the first is taken.
    const saved = await ask(() =>
      dialogs.showSaveDialog({ defaultPath: join(folder, odd.at(-2) ?? odd[0]!) }),
    );
    await saved.user.press('Enter');
    expect(await saved.answer).toEqual({ canceled: false, path: join(folder, odd.at(-2) ?? odd[0]!) });

    // No path is proposed, so the chooser has to begin where the file was just saved; Enter then
    // gives that folder itself.
    const next = await ask(() => dialogs.showOpenDialog({ select: 'folder' }));
    await next.user.see(`document.querySelector('[aria-current=location]')`);
    await next.user.press('Enter');
    expect(await next.answer).toEqual({ canceled: false, paths: [folder] });
  });
});
