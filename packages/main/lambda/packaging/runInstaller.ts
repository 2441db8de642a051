import { runTool, type ToolCall } from './runTool.ts';

/** In milliseconds. */
const timeLimit = 5 * 60_000;

interface Installer extends Omit<ToolCall, 'timeLimit'> {
  name: 'npm' | 'pip';
  /** What to say when it is not installed itself. */
  missing: string;
  /** What may help when it fails. */
  advice?: string;
}

/** Runs npm or pip. Fails with the end of what it says when it does. */
export async function runInstaller({ name, missing, advice, ...call }: Installer): Promise<void> {
  const { code, stdout, stderr } = await runTool({ ...call, timeLimit }).catch((error) => {
    if (call.signal?.aborted) throw error;
    throw new Error(error.code === 'ENOENT' ? missing : `${name} install failed: ${error.message}`);
  });
  if (code === 0) return;
  const said = (stderr.trim() || stdout.trim()).split('\n').slice(-6).join('\n');
  if (/No module named '?pip\b/.test(said)) throw new Error(missing);
  throw new Error([`${name} install failed: ${said}`, ...(advice ? [advice] : [])].join('\n'));
}
