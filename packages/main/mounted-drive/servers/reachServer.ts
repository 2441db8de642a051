import type { RemoteEntry, ServerRequest } from '@corvane/bridge/mounted-drive/servers.ts';
import { baseRcloneEnvironment } from '../rclone/environment.ts';
import { obscureSecret, runRclone } from '../rclone/runRclone.ts';
import { checkServer, normalizeExternalRemotePath, type Server } from './checkServer.ts';
import type { HostKeys } from './hostKeys.ts';
import { explainServerFailure } from './serverFailure.ts';

/** A server that can be spoken to through the remote `external:`. */
export interface ReachedServer {
  server: Server;
  remotePath: string;
  rclonePath: string;
  env: Record<string, string>;
  /** What is in the folder. */
  entries: RemoteEntry[];
}

const longestList = 15_000;

/** As rclone lists it. */
interface ListedFile {
  Name: string;
  Path: string;
  Size: number;
  IsDir: boolean;
  ModTime: string;
}

/** Checks what the user has entered, the server's key, and that the folder can be read. The message of a failure is for the user. */
export async function reachServer(
  rclonePath: string,
  hostKeys: HostKeys,
  request: ServerRequest,
): Promise<ReachedServer> {
  const server = await checkServer(request);
  const remotePath = normalizeExternalRemotePath(request.remotePath, server.protocol);
  const knownHosts = server.protocol === 'sftp' ? await hostKeys.check(server, request.hostKey) : undefined;
  const env = {
    ...baseRcloneEnvironment(),
    ...buildExternalProtocolEnvironment(server, knownHosts),
    ...(server.password && {
      RCLONE_CONFIG_EXTERNAL_PASS: await obscureSecret(rclonePath, server.password),
    }),
  };
  const run = await runRclone({
    path: rclonePath,
    args: ['lsjson', `external:${remotePath}`, '--max-depth', '1', '--low-level-retries', '1'],
    env,
    timeLimit: longestList,
    outputLimit: 2_097_152,
  });
  if (run.outcome !== 'succeeded') throw new Error(explainServerFailure(run, server.label));
  const listed = JSON.parse(run.stdout || '[]') as ListedFile[];
  const entries = listed.slice(0, 100).map(({ Name, Path, Size, IsDir, ModTime }) => ({
    ...{ name: Name, path: Path, size: Size, isDir: IsDir, modifiedAt: ModTime },
  }));
  return { server, remotePath, rclonePath, env, entries };
}

/** Defines the remote `external:`, but for its password. */
export function buildExternalProtocolEnvironment(
  { protocol, username, label, port, privateKeyPath, url, vendor }: Server,
  knownHosts: string | undefined,
): Record<string, string> {
  const options = {
    type: protocol === 'ftps' ? 'ftp' : protocol,
    user: username,
    url,
    vendor,
    host: url ? undefined : label,
    port: port?.toString(),
    key_file: privateKeyPath,
    known_hosts_file: knownHosts,
    explicit_tls: protocol === 'ftps' ? 'true' : undefined,
    // With it, rclone cannot list on some servers.
    disable_tls13: protocol === 'ftps' ? 'true' : undefined,
  };
  return Object.fromEntries(
    Object.entries(options).flatMap(([name, value]) =>
      value === undefined ? [] : [[`RCLONE_CONFIG_EXTERNAL_${name.toUpperCase()}`, value]],
    ),
  );
}
