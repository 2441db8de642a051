/*
 * Keeps what is typed about a server as text, decides when it is enough to send, and turns it into
 * a request. The port becomes a number at that last step, so "22" is sent as 22.
 */
import type { ServerProtocol, ServerRequest } from '@corvane/bridge/mounted-drive/servers.ts';

/** What the user has entered of a server. */
export interface ServerForm {
  protocol: ServerProtocol;
  host: string;
  port: string;
  url: string;
  username: string;
  password: string;
  privateKeyPath: string;
  vendor: 'other' | 'nextcloud' | 'owncloud' | 'sharepoint';
  remotePath: string;
}

export const emptyServerForm: ServerForm = {
  ...{ protocol: 'sftp', host: '', port: '22', url: '', username: '' },
  ...{ password: '', privateKeyPath: '', vendor: 'other', remotePath: '' },
};

export function isServerFormReady(form: ServerForm): boolean {
  const address = form.protocol === 'webdav' ? form.url : form.host;
  const isKeyed = form.protocol === 'sftp' && form.privateKeyPath.trim() !== '';
  // A key path replaces the password for SFTP alone. The password isn't trimmed, so one made of
  // spaces counts.
  return form.username.trim() !== '' && address.trim() !== '' && (form.password !== '' || isKeyed);
}

export const toServerRequest = (form: ServerForm): ServerRequest => ({ ...form, port: Number(form.port) });
