import type { CodeExecution } from '../execution.ts';
import type { Interpreter } from './findInterpreter.ts';

/** What a script finds in its environment: the keys of the run, and next to nothing of the user's. */
export function pythonEnvironment(
  { credentials, network }: Pick<CodeExecution, 'credentials' | 'network'>,
  { userBase }: Interpreter,
  scratchDir: string,
  { PATH, SystemRoot }: NodeJS.ProcessEnv = process.env,
): NodeJS.ProcessEnv {
  return {
    PATH,
    HOME: scratchDir,
    USERPROFILE: scratchDir,
    TMPDIR: scratchDir,
    TEMP: scratchDir,
    PYTHONUNBUFFERED: '1',
    ...(userBase && { PYTHONUSERBASE: userBase }),
    // Without the first, Python does not start on Windows; without the second, it prints in the system's code page.
    ...(SystemRoot && { SystemRoot, PYTHONIOENCODING: 'utf-8' }),
    ...network,
    AWS_ACCESS_KEY_ID: credentials.accessKeyId,
    AWS_SECRET_ACCESS_KEY: credentials.secretAccessKey,
    AWS_SESSION_TOKEN: credentials.sessionToken ?? '',
    AWS_REGION: credentials.region,
    AWS_DEFAULT_REGION: credentials.region,
  };
}
