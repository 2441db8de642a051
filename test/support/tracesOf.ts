import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { RunningApp } from './launchApp.ts';

/** Ends the program, and answers all that it leaves behind: its files, its log and its report of diagnostics. */
export async function tracesOf({ page, main, userDataDir, close }: RunningApp): Promise<string> {
  const report = await page.evaluate(() => api.diagnosticsBundle());
  await close();
  const files = readdirSync(userDataDir, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => readFileSync(join(parentPath, name), 'latin1'));
  return [JSON.stringify(report), main.output(), ...files].join('\n');
}
