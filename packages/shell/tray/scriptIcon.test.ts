/*
 * Runs ScriptIcon against a small Node program that speaks the same line protocol as the real
 * scripts, so starting, choosing, updating and ending are tested without a desktop. The macOS
 * script is only parsed.
 */
import { expect, it } from 'vitest';
import { menuBar } from './menuBar.ts';
import { ScriptIcon } from './scriptIcon.ts';

/** Writes what it was told beside its answers, and chooses each line that can be chosen. */
const standIn = `
  const views = require('node:readline').createInterface(process.stdin);
  views.on('line', (line) => {
    const { tooltip, menu } = JSON.parse(line);
    console.log('shown');
    for (const entry of menu) if (entry?.enabled) console.log(entry.id);
    if (tooltip === 'crash') process.exit(1);
  });`;

it('shows an icon through a script, and notices when that ends by itself', async () => {
  const log: unknown[] = [];
  const program = { program: process.execPath, args: ['--eval', standIn], environment: {} };
  const view = (tooltip: string) => ({
    tooltip,
    menu: [[{ label: 'Idle…' }], [{ label: 'Quit', onClick: () => log.push(tooltip) }]],
    onClick() {},
  });
  const icon = new ScriptIcon(program, view('Corvane'), (isShown) => log.push(isShown));
  await expect.poll(() => log).toEqual([true, 'Corvane']);
  icon.update(view('crash'));
  await expect.poll(() => log).toEqual([true, 'Corvane', true, 'crash', false]);
  // The program has ended by now; a late update and close must still not throw.
  icon.update(view('late'));
  icon.close();
});

it('has a script for macOS that can be read at least', () => {
  const [, , , script] = menuBar('/logo.ico').args;
  // The Function constructor parses the script without running it.
  expect(() => new Function(script!)).not.toThrow();
});
