/*
 * Shows a ready curl command for uploading one file, behind a button that unfolds it. Shell and
 * MIME type are local state, and the command is derived from them and the signed form on each
 * render, so it is never stored. The builder either returns a command or throws the reason against
 * it, and the panel shows that reason in its place. A status line tells how copying went.
 */
import type { SignedForm } from '@corvane/bridge/delivery/dropZones.ts';
import { useState } from 'react';
import { messageOf } from '../../../answers/messageOf.ts';
import { Button, ChoiceField, FieldHint, Textarea, TextField } from '../../../ui/index.ts';
import { buildDropZoneCurlCommand, type CommandShell } from './buildDropZoneCurlCommand.ts';

interface Props {
  presigned: SignedForm;
  allowedContentTypes: readonly string[];
  expiresAt: string;
}

const shells = { posix: 'Bash / Zsh', powershell: 'PowerShell 7.3+ (Windows)' };

/** A command for those who upload without the page. */
export function CurlCommandPanel({ presigned, allowedContentTypes, expiresAt }: Props) {
  // With no allowed types listed, any type is accepted, so a generic one is filled in.
  const [firstType = 'application/octet-stream'] = allowedContentTypes;
  const [isShown, setShown] = useState(false);
  // Only the first guess; the user can choose the other shell.
  const [shell, setShell] = useState<CommandShell>(
    /windows/i.test(navigator.userAgent) ? 'powershell' : 'posix',
  );
  // A type such as 'image/' is only a beginning and would not pass as a MIME type. The field then
  // starts empty, and the refusal asks for a full type.
  const [contentType, setContentType] = useState(firstType.endsWith('/') ? '' : firstType);
  const [status, setStatus] = useState('');

  // Just one of these two ends up filled: a throw leaves the command empty, which also disables
  // the copy button.
  let command = '';
  let refusal = '';
  try {
    command = buildDropZoneCurlCommand({ presigned, shell, contentType, allowedContentTypes, expiresAt });
  } catch (error) {
    refusal = messageOf(error, 'Could not generate command');
  }
  // Both outcomes are handled here, so a refused clipboard ends in advice to copy by hand and not
  // in an unhandled rejection.
  const copy = () =>
    api.writeClipboardText(command).then(
      () => setStatus('curl command copied. Replace the filename and local file path before running.'),
      () => setStatus('Copy failed. Select the command below and copy it manually.'),
    );

  return (
    <div className="grid gap-2">
      <Button
        size="sm"
        variant="ghost"
        className="w-fit"
        aria-expanded={isShown}
        onClick={() => setShown(!isShown)}
      >
        curl
      </Button>
      {isShown && (
        <section
          aria-label="Drop Zone curl command"
          className="grid gap-3 rounded-md border border-line bg-canvas p-3"
        >
          <div className="grid grid-cols-2 gap-3">
            <ChoiceField
              label="Shell"
              name="Command shell"
              choices={shells}
              value={shell}
              onChange={(next) => {
                setShell(next);
                // The last message spoke of a command that has now changed. The same holds for the
                // type below.
                setStatus('');
              }}
            />
            <TextField
              label="File MIME type"
              placeholder="image/png"
              value={contentType}
              onChange={(next) => {
                setContentType(next);
                setStatus('');
              }}
            />
          </div>
          {refusal && <FieldHint variant="error">{refusal}</FieldHint>}
          <Textarea
            readOnly
            aria-label="Upload curl command"
            className="max-h-40 break-all font-mono text-code"
            value={command}
          />
          <p className="text-muted text-xs">
            Replace &lt;your-filename&gt; and the quoted local file path. Use the selected shell and the
            actual file MIME type. This command contains a signed upload token; share it only with the
            intended uploader.
          </p>
          <div className="flex items-center gap-3">
            <Button size="sm" variant="outline" disabled={!command} onClick={copy}>
              Copy curl command
            </Button>
            <p role="status" className="text-muted text-xs">
              {status}
            </p>
          </div>
        </section>
      )}
    </div>
  );
}
