/*
 * Answers a request to run code: it checks the input, has the run approved, runs the code in a
 * folder of its own and replies with the result. The checks return early, before the user or AWS
 * is asked anything. After them, `approveRun` throws unless the user agrees, and the function it
 * returns supplies the keys for the run. Errors from there on are turned into a reply by
 * `refusalOf`.
 */
import {
  type CodeReply,
  type CodeRequest,
  executionLanguages,
} from '@corvane/bridge/code-runner/requests.ts';
import type { NetworkSettings } from '../../connections/index.ts';
import { isFilled } from '../../requests/inputs.ts';
import { executeCode, MAX_CODE_LENGTH, timeLimitOf } from '../executeCode.ts';
import { describeCode } from '../review/describeSource.ts';
import { RunFolder } from '../runFolder.ts';
import { withLinkNote } from './linkNote.ts';
import { networkVariables } from './networkVariables.ts';
import { approveRun, type ReviewServices, refusalOf } from './reviewedRun.ts';
import type { RunHandle } from './runsUnderWay.ts';

export interface CodeServices extends ReviewServices {
  network: ReviewServices['network'] & Pick<NetworkSettings, 'networkOptionsSnapshot'>;
  /** The Python that runs scripts. */
  python: string;
}

/** Runs code once the user has approved it. Never rejects. */
export async function answerCodeRequest(
  services: CodeServices,
  { code, language, timeout }: Partial<CodeRequest>,
  handle: RunHandle,
): Promise<CodeReply> {
  const { session, network } = services;
  // Only a name from the list reaches the log. Any other text in the request is logged as
  // "unknown".
  const isKnown = executionLanguages.includes(language!);
  console.log(`[IPC executeCode] Executing ${isKnown ? language : 'unknown'} code`);
  const refuse = (error: string): CodeReply => ({ success: false, error });
  if (!session.currentCredentials) {
    console.log('[IPC executeCode] No credentials available');
    return refuse('Please log in with AWS credentials before executing code.');
  }
  if (!isFilled(code)) return refuse('No code provided for execution');
  // The limit counts UTF-8 bytes, not characters: 524,288 times "ü" and one "1" make 1,048,577
  // bytes, one too many.
  if (Buffer.byteLength(code) > MAX_CODE_LENGTH) {
    return refuse(`Code exceeds maximum allowed length of ${MAX_CODE_LENGTH} bytes`);
  }
  if (!language || !isKnown) return refuse('Unsupported execution language');

  const region = session.currentCredentials.region || session.currentRegion || 'us-east-1';
  // A timeout that is not a number counts as not given. The same limit then bounds the run and
  // says how long its keys must last.
  const limit = timeLimitOf({ timeout: typeof timeout === 'number' ? timeout : undefined });
  try {
    const identify = await approveRun(services, handle, {
      description: describeCode({ code, language, region }),
      region,
      canceled: 'Code execution canceled by the user',
    });
    await using folder = await RunFolder.create('corvane-run-');
    // The review may have been open for long. With a limit of 60,000 ms, keys that end in 45,000
    // are replaced here before the code starts.
    const { credentials, expiresAt } = await identify(limit);
    const execution = {
      code,
      language,
      credentials,
      timeout: limit,
      network: await networkVariables(network.networkOptionsSnapshot(), process.env, folder.path),
      signal: handle.signal,
    };
    const result = await executeCode(execution, services.python);
    const { success, output, executionTime } = result;
    console.log(`[IPC executeCode] Execution ${success ? 'succeeded' : 'failed'} in ${executionTime}ms`);
    return output ? { ...result, output: withLinkNote(output, expiresAt) } : result;
  } catch (error) {
    const refusal = refusalOf(error, 'Unexpected error during code execution');
    // A refusal with a code is an expected answer, and so is an error after the run was aborted.
    // Neither is logged as unexpected.
    if (!refusal.code && !handle.signal.aborted) console.error('[IPC executeCode] Unexpected error:', error);
    return refusal;
  }
}
