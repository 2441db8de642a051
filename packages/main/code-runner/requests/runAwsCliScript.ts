/*
 * Runs the commands of a script in order and gathers their outputs into one reply. How a command
 * runs is left to the `run` it is given. The first failure ends the loop, and the reply keeps what
 * was printed until then.
 */
import type { CliCommandResult } from '@corvane/bridge/code-runner/requests.ts';
import type { ParsedAwsCliCommand } from '../aws-cli-script/parseAwsCliScript.ts';
import { MAX_OUTPUT_BYTES } from './runAwsCliCommand.ts';

/** Runs one command, which may print so many bytes. */
export type RunCommand = (command: ParsedAwsCliCommand, outputLimit: number) => Promise<CliCommandResult>;

export interface ScriptEnding {
  reply: CliCommandResult;
  /** Where the script has ended, and why. */
  failed?: { command: ParsedAwsCliCommand; error: string | undefined };
}

/** Runs commands one after another, up to the first that fails. */
export async function runAwsCliScript(
  commands: readonly ParsedAwsCliCommand[],
  run: RunCommand,
): Promise<ScriptEnding> {
  const isOne = commands.length === 1;
  const outputs: string[] = [];
  let outputLeft = MAX_OUTPUT_BYTES;
  for (const [index, command] of commands.entries()) {
    const result = await run(command, outputLeft);
    const { output = '' } = result;
    // All commands draw on one allowance: after 5,000,000 bytes the next may print 242,880. A note
    // added to the output can take it past the limit, hence the floor of zero.
    outputLeft = Math.max(0, outputLeft - Buffer.byteLength(output));
    const head = isOne ? '' : `Command ${index + 1} (${nameOf(command)}):\n`;
    if (output) outputs.push(head + output);
    if (result.success) continue;
    const error = isOne ? result.error : `Command ${index + 1} failed: ${result.error}`;
    // The joined outputs are spread last, so that they replace the output of the failed command
    // alone.
    return { reply: { ...result, error, ...joined(outputs) }, failed: { command, error: result.error } };
  }
  return { reply: { success: true, ...joined(outputs), exitCode: 0 } };
}

/** The service and the operation. */
export function nameOf({ service, operation }: ParsedAwsCliCommand): string {
  return `${service} ${operation}`;
}

function joined(outputs: readonly string[]): Pick<CliCommandResult, 'output'> {
  return outputs.length ? { output: outputs.join('\n\n') } : {};
}
