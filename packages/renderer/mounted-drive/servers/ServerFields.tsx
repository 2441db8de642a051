/*
 * Draws the inputs for a server and its login, keeping no state of its own. Values come from the
 * form it is given, and each edit goes back as a partial change for the owner to merge. The chosen
 * protocol decides which inputs appear.
 */
import { ChoiceField, TextField } from '../../ui/index.ts';
import type { ServerForm } from './serverForm.ts';

interface Props {
  form: ServerForm;
  /**
   * Gets only the fields that changed, so the receiver must merge them into the form rather than
   * replace it.
   */
  onChange: (changes: Partial<ServerForm>) => void;
}

/**
 * The keys are the values stored in form.protocol; the texts are only shown.
 */
const protocols = { sftp: 'SFTP', webdav: 'WebDAV', ftps: 'FTPS (explicit TLS)' };
const vendors = {
  other: 'Standard WebDAV',
  nextcloud: 'Nextcloud',
  owncloud: 'ownCloud',
  sharepoint: 'SharePoint',
};

/** Where a server is, and who the user is there. */
export function ServerFields({ form, onChange }: Props) {
  // Switches two places at once: vendor instead of port, and URL instead of host. Hidden values
  // stay in the form, so a host typed for SFTP is back after a detour through WebDAV. A custom
  // port isn't, because choosing a protocol also sets the port: 22 for SFTP, 21 for the others.
  // The port's min and max are hints of the input; the dialog's form is noValidate, so the browser
  // doesn't stop a submit over them.
  const isWebDav = form.protocol === 'webdav';
  return (
    <div className="grid gap-3 sm:grid-cols-2">
      <ChoiceField
        label="Protocol"
        name="External protocol"
        value={form.protocol}
        choices={protocols}
        onChange={(protocol) => onChange({ protocol, port: protocol === 'sftp' ? '22' : '21' })}
      />
      {isWebDav ? (
        <ChoiceField
          label="Server"
          name="WebDAV vendor"
          value={form.vendor}
          choices={vendors}
          onChange={(vendor) => onChange({ vendor })}
        />
      ) : (
        <TextField
          label="Port"
          aria-label="Protocol port"
          type="number"
          min={1}
          max={65_535}
          value={form.port}
          onChange={(port) => onChange({ port })}
        />
      )}
      <div className="sm:col-span-2">
        {isWebDav ? (
          <TextField
            label="URL"
            aria-label="WebDAV URL"
            placeholder="https://cloud.example.com/remote.php/dav/files/me"
            value={form.url}
            onChange={(url) => onChange({ url })}
          />
        ) : (
          <TextField
            label="Host"
            aria-label="Protocol host"
            placeholder="files.example.com"
            value={form.host}
            onChange={(host) => onChange({ host })}
          />
        )}
      </div>
      <TextField
        label="Username"
        aria-label="Protocol username"
        autoComplete="username"
        value={form.username}
        onChange={(username) => onChange({ username })}
      />
      <TextField
        label="Password"
        aria-label="Protocol password"
        type="password"
        autoComplete="current-password"
        placeholder={form.protocol === 'sftp' ? 'Optional with key' : ''}
        value={form.password}
        onChange={(password) => onChange({ password })}
      />
      {form.protocol === 'sftp' && (
        <TextField
          label="Private key"
          aria-label="SFTP private key path"
          placeholder="Optional local private-key file path"
          value={form.privateKeyPath}
          onChange={(privateKeyPath) => onChange({ privateKeyPath })}
        />
      )}
      <TextField
        label="Folder on the server"
        aria-label="External protocol remote path"
        placeholder="Optional remote subdirectory"
        value={form.remotePath}
        onChange={(remotePath) => onChange({ remotePath })}
      />
    </div>
  );
}
