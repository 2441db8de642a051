/*
 * Runs rclone and the AWS CLI as child processes behind the `TransferClient` interface.
 * `installedCommands` builds a client for each and keeps those whose program can be run. The
 * clients tell their programs of server and certificate through environment variables, not through
 * files. `timeOf` measures a process from start to end, so the time that a program needs to start
 * counts too.
 */
import { execFile } from 'node:child_process';
import { devNull } from 'node:os';
import { promisify } from 'node:util';
import { awsEnvironment, type ServerAddress } from '../../aws/environment.ts';
import type { TransferClient } from './transferClient.ts';

const run = promisify(execFile);

export interface CommandOptions {
  server: ServerAddress;
  bucket: string;
  /** A file with a certificate to trust. */
  certificate?: string | undefined;
  /** Ends what they are doing. */
  signal: AbortSignal;
}

/** The programs to compare with that are installed here. */
export async function installedCommands(options: CommandOptions): Promise<TransferClient[]> {
  const candidates: [program: string, client: TransferClient][] = [
    ['rclone', rclone(options)],
    ['aws', awsCli(options)],
  ];
  // A program that is missing or fails at `--version` yields an empty list, which `flat` removes;
  // the order of the others stays.
  const found = await Promise.all(
    candidates.map(([program, client]) =>
      run(program, ['--version']).then(
        () => [client],
        () => [],
      ),
    ),
  );
  return found.flat();
}

/** Tells rclone of servers, by the names under which it reaches them. All have the keys of the first. */
export function rcloneEnvironment(
  servers: Record<string, ServerAddress>,
  certificate?: string,
): NodeJS.ProcessEnv {
  // With `env_auth`, rclone takes its keys from the AWS variables of the environment. There is one
  // set of these, which is why all servers share the keys of the first.
  const settings = Object.entries(servers).flatMap(([name, { endpoint, region }]) => {
    const remote = {
      type: 's3',
      provider: 'Other',
      env_auth: 'true',
      endpoint,
      region,
      list_version: '2',
      no_check_bucket: 'true',
      // The defaults, 5 MiB and 4, are slower.
      chunk_size: '16M',
      upload_concurrency: '8',
    };
    // rclone reads a remote from variables of this form: the endpoint of "bench" is in
    // RCLONE_CONFIG_BENCH_ENDPOINT.
    return Object.entries(remote).map(([setting, value]) => [
      `RCLONE_CONFIG_${name}_${setting}`.toUpperCase(),
      value,
    ]);
  });
  // The null device as configuration file keeps the remotes of this computer's user out. At least
  // one server must be given, because the keys come from the first.
  return {
    ...awsEnvironment(Object.values(servers)[0]!),
    RCLONE_CONFIG: devNull,
    RCLONE_CA_CERT: certificate,
    ...Object.fromEntries(settings),
  };
}

function rclone({ server, bucket, certificate, signal }: CommandOptions): TransferClient {
  const env = rcloneEnvironment({ bench: server }, certificate);
  const time = (...args: string[]) => timeOf('rclone', args, env, signal);
  const at = (key: string) => `bench:${bucket}/${key}`;
  return {
    name: 'rclone',
    // `copyto` takes the full name of the target, while `copy` below puts the content of a folder
    // into another one.
    uploadFile: (file, key) => time('copyto', file, at(key)),
    downloadFile: (key, file) => time('copyto', at(key), file),
    uploadFolder: (folder, prefix) => time('copy', folder, at(prefix), '--transfers', '3'),
    downloadFolder: (prefix, folder) => time('copy', at(prefix), folder, '--transfers', '4'),
  };
}

function awsCli({ server, bucket, certificate, signal }: CommandOptions): TransferClient {
  const env = {
    ...awsEnvironment(server),
    AWS_CA_BUNDLE: certificate,
    // Compatible servers do not know the newer checksums.
    AWS_REQUEST_CHECKSUM_CALCULATION: 'when_required',
    AWS_RESPONSE_CHECKSUM_VALIDATION: 'when_required',
  };
  // `--quiet` keeps progress out of the output, which `execFile` collects in memory.
  const time = (...args: string[]) => timeOf('aws', ['s3', 'cp', '--quiet', ...args], env, signal);
  const at = (key: string) => `s3://${bucket}/${key}`;
  return {
    name: 'AWS CLI',
    uploadFile: (file, key) => time(file, at(key)),
    downloadFile: (key, file) => time(at(key), file),
    uploadFolder: (folder, prefix) => time('--recursive', folder, at(prefix)),
    downloadFolder: (prefix, folder) => time('--recursive', at(prefix), folder),
  };
}

/** Runs a program to its end, and answers how long that took. */
export async function timeOf(
  program: string,
  args: string[],
  env: NodeJS.ProcessEnv,
  signal?: AbortSignal,
): Promise<number> {
  const start = performance.now();
  // The given variables override those of this process, and Node.js leaves out those that are
  // undefined. No shell is involved, so names with spaces need no quotes. A failing exit code or
  // an abort rejects, so a broken transfer yields no time.
  await run(program, args, { env: { ...process.env, ...env }, ...(signal && { signal }) });
  return performance.now() - start;
}
