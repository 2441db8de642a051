import { homedir } from 'node:os';
import { join } from 'node:path';
import type { CodeExecution } from '../execution.ts';

type Execution = Pick<CodeExecution, 'credentials' | 'network'>;

/** What a build finds in its environment: the way to the registries, and nothing of AWS. */
export function buildEnvironment(
  { network }: Execution,
  folder: string,
  env: NodeJS.ProcessEnv = process.env,
): NodeJS.ProcessEnv {
  const { PATH, SystemRoot, WINDIR, RUSTUP_HOME = join(homedir(), '.rustup') } = env;
  const folders = ['HOME', 'USERPROFILE', 'TMPDIR', 'TEMP', 'TMP'];
  return {
    PATH,
    ...Object.fromEntries(folders.map((name) => [name, folder])),
    // Go keeps there on Windows what it has compiled.
    ...(SystemRoot && { SystemRoot, WINDIR, LOCALAPPDATA: folder }),
    // There `cargo` finds the compiler that the user has installed.
    RUSTUP_HOME,
    DOTNET_CLI_TELEMETRY_OPTOUT: '1',
    DOTNET_NOLOGO: '1',
    CARGO_TERM_COLOR: 'never',
    ...Object.fromEntries(Object.entries(network).filter(([name]) => !name.startsWith('AWS_'))),
  };
}

/** What the user's program finds: the same, with the keys of the run and the way to AWS. */
export function runEnvironment(
  execution: Execution,
  folder: string,
  env: NodeJS.ProcessEnv = process.env,
): NodeJS.ProcessEnv {
  const { accessKeyId, secretAccessKey, sessionToken, region } = execution.credentials;
  return {
    ...buildEnvironment(execution, folder, env),
    ...execution.network,
    AWS_ACCESS_KEY_ID: accessKeyId,
    AWS_SECRET_ACCESS_KEY: secretAccessKey,
    ...(sessionToken && { AWS_SESSION_TOKEN: sessionToken }),
    AWS_REGION: region,
    AWS_DEFAULT_REGION: region,
    AWS_EC2_METADATA_DISABLED: 'true',
  };
}
