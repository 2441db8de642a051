/*
 * Turns what a user has typed about an SFTP, WebDAV or FTPS server into a checked Server, or
 * throws a sentence that can be shown to that user. The protocol is settled first, because it
 * decides which secret is required and whether the address is a URL or a host with a port. The
 * folder on the server is checked apart from this, and reachServer does both before it contacts
 * the server.
 */
import { lstat } from 'node:fs/promises';
import { resolve } from 'node:path';
import {
  protocolNames,
  type ServerProtocol,
  type ServerRequest,
} from '@corvane/bridge/mounted-drive/servers.ts';
import { hasControlCharacters } from '../rclone/controlCharacters.ts';
import { normalizeVirtualDrivePrefix } from '../rclone/remote.ts';

/** A server as the user has entered it, checked. */
export interface Server {
  protocol: ServerProtocol;
  /** What the user calls it: its host. */
  label: string;
  username: string;
  /** Empty for who signs in with a key. */
  password: string;
  /** Missing for WebDAV. */
  port?: number;
  /**
   * Absolute once checked, and missing where no key file was entered.
   */
  privateKeyPath?: string;
  /** Of WebDAV alone. */
  url?: string;
  vendor?: string;
}

/** The message of a refusal is for the user. */
export async function checkServer(request: ServerRequest): Promise<Server> {
  const { protocol } = request;
  // Object.hasOwn also refuses inherited names such as "toString", which the in operator would let
  // through.
  if (!Object.hasOwn(protocolNames, protocol)) throw new Error('Protocol must be SFTP, WebDAV, or FTPS');
  const username = String(request.username ?? '').trim();
  if (!username) throw new Error('Username is required');
  // Not trimmed like the other fields, as spaces may belong to a password.
  const password = String(request.password ?? '');
  const keyPath = String(request.privateKeyPath ?? '').trim();
  if (protocol === 'sftp' && !password && !keyPath)
    throw new Error('SFTP requires a password or private-key file');
  if (protocol !== 'sftp' && !password) throw new Error(`${protocolNames[protocol]} password is required`);
  const privateKeyPath = keyPath && resolve(keyPath);
  // lstat does not follow links, so a symbolic link to a key is refused too. A path that does not
  // exist rejects with Node's own error instead of this sentence.
  if (privateKeyPath && !(await lstat(privateKeyPath)).isFile())
    throw new Error('Private key must be a real local file');
  const who = { protocol, username, password, ...(privateKeyPath && { privateKeyPath }) };
  if (protocol === 'webdav') {
    const url = checkWebDavUrl(request.url);
    const vendor = String(request.vendor || 'other');
    return { ...who, label: url.hostname, url: url.href.replace(/\/$/, ''), vendor };
  }
  // Only a missing port gets the usual one. A 0 goes on to checkPort and is refused.
  return { ...who, label: checkHost(request.host), port: checkPort(request.port ?? usualPorts[protocol]) };
}

const usualPorts = { sftp: 22, ftps: 21 };

function checkWebDavUrl(text: unknown): URL {
  const url = URL.parse(String(text ?? '').trim());
  if (!url) throw new Error('WebDAV URL must be an absolute URL');
  // URL keeps the brackets around an IPv6 host, hence "[::1]".
  const isLocal = ['localhost', '127.0.0.1', '[::1]'].includes(url.hostname);
  if (url.protocol !== 'https:' && !(url.protocol === 'http:' && isLocal))
    throw new Error('WebDAV requires HTTPS except on local loopback');
  if (url.username || url.password || url.search || url.hash)
    throw new Error('WebDAV URL cannot embed credentials, a query string, or a fragment');
  return url;
}

function checkHost(text: unknown): string {
  const host = String(text ?? '')
    .trim()
    .toLowerCase();
  // The first character must be a letter or digit, so ssh-keyscan cannot take the host for an
  // option. Colons do not match, which leaves out IPv6 addresses and "host:22".
  if (host.length <= 253 && /^[a-z\d]([a-z\d.-]*[a-z\d])?$/.test(host) && !host.includes('..')) return host;
  throw new Error('Enter a valid host name without a URL scheme or path');
}

function checkPort(port: unknown): number {
  // Number.isInteger does not convert, so the string "22" is refused.
  if (Number.isInteger(port) && Number(port) >= 1 && Number(port) <= 65_535) return Number(port);
  throw new Error('Port must be between 1 and 65535');
}

/** On SFTP servers a path from the top begins with a slash, and all others are below the user's home folder. */
export function normalizeExternalRemotePath(path: unknown, protocol: ServerProtocol): string {
  const isFromTop = protocol === 'sftp' && String(path ?? '').startsWith('/');
  const folder = (isFromTop ? '/' : '') + normalizeVirtualDrivePrefix(path);
  if (hasControlCharacters(folder)) throw new Error('Remote path contains control characters');
  return folder;
}
