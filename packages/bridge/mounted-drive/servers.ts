import { ask, request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';

export type ServerProtocol = 'sftp' | 'webdav' | 'ftps';

export const protocolNames: Record<ServerProtocol, string> = { sftp: 'SFTP', webdav: 'WebDAV', ftps: 'FTPS' };

/** A server and the folder on it, as the user has entered them. */
export interface ServerRequest {
  protocol: ServerProtocol;
  username: string;
  password?: string;
  /** Of SFTP and FTPS. */
  host?: string;
  port?: number;
  /** Of SFTP. */
  privateKeyPath?: string;
  /** Of WebDAV. */
  url?: string;
  vendor?: string;
  remotePath?: string;
  /** The fingerprint of the server's key, to which the user has agreed. */
  hostKey?: string;
}

export interface StartServerRequest extends ServerRequest {
  mountPath: string;
  /** Unless this is false, nothing can be changed through the drive. */
  readOnly?: boolean;
  confirm: boolean;
}

export interface RemoteEntry {
  name: string;
  path: string;
  size: number;
  isDir: boolean;
  modifiedAt: string;
}

export interface ServerMount {
  mountPath: string;
  remotePath: string;
  label: string;
  protocol: ServerProtocol;
  /** ISO text in UTC. */
  startedAt: string;
  logs: string[];
  readOnly: boolean;
  /** Files that are still written, or on their way. */
  pendingUploads: number;
}

/** Files that were saved to a server's drive and have not arrived. They go there when it is mounted again. */
export interface UnsentToServer {
  label: string;
  remotePath: string;
  protocol: ServerProtocol;
  count: number;
}

/** `UNKNOWN_HOST_KEY`: the user is to agree to the server's key, whose fingerprint this is. */
type HostKeyRefusal = CodedFailure & { hostKey?: string };

/** SFTP, WebDAV and FTPS servers as drives of this computer. */
export const externalProtocolRequests = {
  externalProtocolPrerequisites: ask<{ success: true; rclonePath: string | null; ready: boolean }>(
    'externalProtocol:prerequisites',
    'reads',
  ),
  externalProtocolStatus: ask<{ success: true; mounts: ServerMount[]; unsent: UnsentToServer[] }>(
    'externalProtocol:status',
    'reads',
  ),
  externalProtocolTest: request<
    ServerRequest,
    { success: true; label: string; entries: RemoteEntry[] } | HostKeyRefusal
  >('externalProtocol:test', 'reads'),
  externalProtocolStart: request<StartServerRequest, { success: true; mount: ServerMount } | HostKeyRefusal>(
    'externalProtocol:start',
    'reads',
  ),
  /** `UPLOADS_PENDING`: it was not stopped, as files are still on their way. */
  externalProtocolStop: request<
    { mountPath: string; force?: boolean; confirm: boolean },
    Answer<{ pendingUploads: number }>
  >('externalProtocol:stop', 'reads'),
};
