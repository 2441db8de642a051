import { setTimeout as wait } from 'node:timers/promises';
import { RequestRegistry } from '../requests/registry.ts';
import { type Content, serveFolder } from '../windows/content.ts';
import type { ShellWindow } from '../windows/window.ts';
import type { Windows } from '../windows/windows.ts';
import { type Choice, chooserRequests, findPlaces, findStart } from './chooser.ts';
import { fillPage } from './fillPage.ts';
import { listFolder } from './listFolder.ts';
import type {
  ChooserContent,
  ChooserRequests,
  FileFilter,
  MessageBoxContent,
  MessageBoxRequests,
  MessageType,
  Platform,
  Selectable,
} from './messages.ts';

export interface MessageBoxOptions {
  /** The window that the box belongs to; it takes no input until the box is answered. */
  parent?: ShellWindow | null | undefined;
  type: MessageType;
  title?: string;
  message: string;
  detail?: string;
  /** One button "OK" unless given. */
  buttons?: readonly string[];
  /** The button that Enter presses; the first unless given. */
  defaultId?: number;
  /** What Escape and closing the window answer; the button "Cancel", else the last, unless given. */
  cancelId?: number;
  /** Closes the box, as Escape does, once nobody waits for its answer any more. */
  signal?: AbortSignal | undefined;
  /** Writes nothing to the user-data folder, so that the box also opens when that is on a full disk. */
  private?: boolean;
}

interface ChooserOptions {
  parent?: ShellWindow | null | undefined;
  title?: string;
  /** What the accepting button says. */
  buttonLabel?: string;
  filters?: readonly FileFilter[];
  showHidden?: boolean;
  /** A sentence above the list that says what the choice is for. */
  message?: string;
  /** Closes the chooser, as Escape does, once nobody waits for its answer any more. */
  signal?: AbortSignal | undefined;
}

interface OpenDialogOptions extends ChooserOptions {
  select: Selectable;
  /** The folder to begin in, or a file to begin at. The last folder used, else the home folder, unless given. */
  defaultPath?: string;
}

export interface SaveDialogOptions extends ChooserOptions {
  /** The proposed file: a name, or a path. A path that ends with a separator proposes a folder only. */
  defaultPath?: string;
}

type OpenDialogResult = { canceled: true } | { canceled: false; paths: string[] };
type SaveDialogResult = { canceled: true } | { canceled: false; path: string };

interface Frame {
  parent: ShellWindow | null | undefined;
  signal?: AbortSignal | undefined;
  title: string;
  width: number;
  private?: boolean | undefined;
}

/** What runs in a dialog's page before its own scripts: hands the page its way to ask. */
const bridge = `var corvaneBridge = {
  start(door) { Object.defineProperty(globalThis, 'ask', { value: door.invoke }); },
};`;

const titles = {
  none: 'Message',
  info: 'Information',
  question: 'Question',
  warning: 'Warning',
  error: 'Error',
};

/** Message boxes and file choosers, each in a window of its own that no other page can open or forge. */
export class Dialogs {
  readonly #windows: Windows;
  readonly #page: Content;
  readonly #platform: Platform;
  /** Where something was last chosen in this run. */
  #lastFolder: string | undefined;

  /** `pageFolder` holds the dialogs' built page. */
  constructor(windows: Windows, pageFolder: string, platform = process.platform) {
    this.#windows = windows;
    this.#page = serveFolder(pageFolder);
    this.#platform = platform === 'darwin' ? 'mac' : platform === 'win32' ? 'windows' : 'linux';
  }

  /** Asks the user to press one of some buttons, and answers its index. */
  async showMessageBox(options: MessageBoxOptions): Promise<{ response: number }> {
    const { parent, signal, type, message, detail = '', title = titles[type], defaultId = 0 } = options;
    const buttons = options.buttons?.length ? [...options.buttons] : ['OK'];
    const named = buttons.findIndex((button) => /^cancel$/i.test(button));
    const cancelId = options.cancelId ?? (named < 0 ? buttons.length - 1 : named);
    // A long detail is a report or a script, whose lines are long as well.
    const width = detail.length > 300 ? 640 : 460;
    const content: MessageBoxContent = {
      kind: 'message',
      platform: this.#platform,
      type,
      title,
      width,
      message,
      detail,
      buttons,
      defaultId,
      cancelId,
    };
    const frame = { parent, signal, title, width, private: options.private };
    const response = await this.#show(frame, content, cancelId, (answer) => ({ answer }));
    return { response };
  }

  /** Lets the user choose files or folders that exist. */
  async showOpenDialog(options: OpenDialogOptions): Promise<OpenDialogResult> {
    const ofFolders = options.select === 'folder' || options.select === 'folders';
    const title = ofFolders ? 'Choose a Folder' : 'Open';
    const choice = await this.#choose(options, options.select, {
      title,
      buttonLabel: ofFolders ? 'Choose' : 'Open',
    });
    return choice ? { canceled: false, paths: choice.paths } : { canceled: true };
  }

  /** Lets the user name a file to write; a file that is there is only named when the user agreed to replace it. */
  async showSaveDialog(options: SaveDialogOptions): Promise<SaveDialogResult> {
    const choice = await this.#choose(options, 'save', { title: 'Save', buttonLabel: 'Save' });
    return choice ? { canceled: false, path: choice.paths[0]! } : { canceled: true };
  }

  async #choose(
    options: ChooserOptions & { defaultPath?: string },
    select: ChooserContent['select'],
    usual: { title: string; buttonLabel: string },
  ): Promise<Choice | undefined> {
    const {
      parent,
      signal,
      title = usual.title,
      buttonLabel = usual.buttonLabel,
      message = '',
      showHidden = false,
    } = options;
    const filters = (options.filters ?? []).map(({ name, extensions }) => ({
      name,
      extensions: [...extensions],
    }));
    const start = await findStart(options.defaultPath, this.#lastFolder, select === 'save');
    // Read while the window opens. A folder may be on a server that does not answer.
    const lastFolder = this.#lastFolder;
    const inTime = <Read>(reading: Promise<Read>) =>
      Promise.race([reading, wait(500, undefined, { ref: false })]);
    const found = Promise.all([inTime(listFolder(start.folder)), inTime(findPlaces(lastFolder))]);
    const content = found.then(
      ([listing, places]): ChooserContent => ({
        kind: 'chooser',
        platform: this.#platform,
        select,
        title,
        message,
        buttonLabel,
        filters,
        showHidden,
        start,
        listing,
        places,
      }),
    );
    const choice = await this.#show<Choice | undefined>(
      { parent, signal, title, width: 880 },
      content,
      undefined,
      (settle) => chooserRequests(select, lastFolder, settle),
    );
    if (choice) this.#lastFolder = choice.folder;
    return choice;
  }

  /** Opens a dialog and settles once: with what its page answers, or `otherwise` when it is closed or cannot work. */
  #show<Answer>(
    { parent, signal, ...frame }: Frame,
    content: MessageBoxContent | Promise<ChooserContent>,
    otherwise: Answer,
    requests: (answer: (value: Answer) => void) => MessageBoxRequests | ChooserRequests,
  ): Promise<Answer> {
    if (signal?.aborted) return Promise.resolve(otherwise);
    return new Promise((resolve) => {
      const end = (answer: Answer) => {
        // In this order: whoever acts on the answer finds the parent ready for input.
        void window.destroy();
        resolve(answer);
      };
      const cancel = () => end(otherwise);
      let isBuilt = false;
      const registry = new RequestRegistry();
      for (const [channel, handler] of Object.entries(requests(end))) {
        registry.handle(channel, (_event, input) => handler(input as never));
      }
      registry.handle('built', () => {
        isBuilt = true;
      });
      registry.handle('show', (_event, height) => window.reveal(Number(height)));
      const owner = parent && !parent.isDestroyed ? parent : undefined;
      const window = this.#windows.open({
        ...frame,
        content: async (url) => {
          const answer = await this.#page(url);
          return url.pathname === '/' ? fillPage(answer, this.#windows.colorScheme, await content) : answer;
        },
        requests: registry,
        bridge,
        parent: owner,
      });
      owner?.once('closed', cancel);
      signal?.addEventListener('abort', cancel);
      window.once('closed', () => {
        owner?.off('closed', cancel);
        signal?.removeEventListener('abort', cancel);
        resolve(otherwise);
      });
      window.once('crashed', cancel);
      // A page that has not told so by then is broken.
      window.once('loaded', () => isBuilt || cancel());
    });
  }
}
