import { type ChildProcess, spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import type { TrayItem, TrayLink, TrayView } from './trayView.ts';

/** A program that shows an icon, with its script. */
export interface IconProgram {
  program: string;
  args: string[];
  environment: Record<string, string>;
}

/**
 * An icon that the system shows for a script, as it does for no program of this kind. The script gets a line of JSON for each
 * view, in which null stands for a separator, and answers with lines of its own: "shown", "icon" for a click on the icon, or
 * the number of the menu's item that was chosen. It ends with its input.
 */
export class ScriptIcon implements TrayLink {
  readonly #script: ChildProcess;
  #view: TrayView;
  #isClosed = false;

  constructor(
    { program, args, environment }: IconProgram,
    view: TrayView,
    onShown: (isShown: boolean) => void,
  ) {
    this.#view = view;
    this.#script = spawn(program, args, {
      env: { ...process.env, ...environment },
      stdio: ['pipe', 'pipe', 'ignore'],
      windowsHide: true,
    });
    const end = () => {
      if (!this.#isClosed) onShown(false);
    };
    this.#script.on('error', end).on('exit', end);
    this.#script.stdin!.on('error', () => {});
    createInterface(this.#script.stdout!).on('line', (line) => {
      if (this.#isClosed) return;
      if (line === 'shown') onShown(true);
      else if (line === 'icon') this.#view.onClick();
      else this.#items[Number(line)]?.onClick?.();
    });
    this.update(view);
  }

  update(view: TrayView): void {
    this.#view = view;
    const lines = view.menu.map((group) => group.map((item) => describe(item, this.#items.indexOf(item))));
    const menu = lines.flatMap((group, index) => (index === 0 ? group : [null, ...group]));
    // The script may read another encoding.
    const text = JSON.stringify({ tooltip: view.tooltip, menu }).replace(/[^ -~]/g, escapeUnit);
    this.#script.stdin!.write(`${text}\n`);
  }

  close(): void {
    this.#isClosed = true;
    this.#script.stdin!.end();
  }

  get #items(): TrayItem[] {
    return this.#view.menu.flat();
  }
}

const describe = ({ label, onClick }: TrayItem, id: number) => ({
  id,
  label,
  enabled: onClick !== undefined,
});

const escapeUnit = (unit: string) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`;
