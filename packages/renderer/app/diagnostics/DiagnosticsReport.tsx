/*
 * Builds a diagnostics text on request, shows it, and hands that same string to the clipboard or
 * to a file. The buttons go through run, which allows one action at a time and turns its outcome
 * into a status: a message, an error or back to idle. The text is kept apart from the status in
 * preview, so a failed refresh, copy or save leaves it on screen. Copy and Save appear only once
 * there is a preview.
 */
import { Copy, FileText, type LucideIcon, Save } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { Button, mergeClassNames, Spinner, Textarea } from '../../ui/index.ts';
import { collectDiagnosticsFlags } from './diagnosticsFlags.ts';
import { DIAGNOSTICS_REDACTION_NOTE, fetchDiagnosticsBundle } from './diagnosticsText.ts';

/**
 * Shown when the failure brings no usable message of its own; the keys also define which actions
 * exist.
 */
const failures = {
  preview: "Couldn't build diagnostics.",
  copy: "Couldn't copy diagnostics.",
  save: "Couldn't save diagnostics.",
};

type Action = keyof typeof failures;
/**
 * Busy and text never occur together, so starting an action takes the last message away.
 */
type Status = { state: 'idle' } | { state: 'busy'; action: Action } | { state: 'ok' | 'error'; text: string };

/** Lets the user read the diagnostics text, and then copy or save exactly that text. */
export function DiagnosticsReport() {
  const [status, setStatus] = useState<Status>({ state: 'idle' });
  const [preview, setPreview] = useState<string>();

  /** Does the work, which answers what to tell the user, if anything. */
  const run = async (action: Action, work: () => Promise<string | undefined>) => {
    // Needed because aria-disabled does not stop clicks; without it a copy could run while the
    // preview is being rebuilt.
    if (status.state === 'busy') return;
    setStatus({ state: 'busy', action });
    try {
      const text = await work();
      // A preview and a cancelled save answer undefined, and so end without a message.
      setStatus(text ? { state: 'ok', text } : { state: 'idle' });
    } catch (error) {
      setStatus({ state: 'error', text: messageOf(error, failures[action]) });
    }
  };
  const buttonOf = (action: Action, work: () => Promise<string | undefined>) => ({
    // Really disabled, the button that was pressed would lose the focus.
    'aria-disabled': status.state === 'busy',
    working: status.state === 'busy' && status.action === action,
    // run catches what the work throws, so its promise can be left alone.
    onClick: () => void run(action, work),
  });

  return (
    <section className="grid gap-3 rounded-md border border-line bg-surface p-4">
      <div>
        <h3 className="font-medium">Reporting a problem?</h3>
        <p className="text-muted">
          Attach a diagnostics report so we can see what went wrong: app and OS versions, recent errors and
          the last lines of the log. Preview it first; Copy and Save use exactly the text shown.
        </p>
      </div>
      {preview !== undefined && (
        <Textarea
          aria-label="Diagnostics preview"
          readOnly
          spellCheck={false}
          wrap="off"
          value={preview}
          className="h-56 resize-y font-mono text-xs"
        />
      )}
      <div className="flex flex-wrap gap-2">
        <ReportButton
          icon={FileText}
          {...buttonOf('preview', async () => {
            // Set only after the bundle has arrived, so until then, and after a failure, the
            // former text stays.
            setPreview(await fetchDiagnosticsBundle());
            return undefined;
          })}
        >
          {preview === undefined ? 'Preview diagnostics' : 'Refresh preview'}
        </ReportButton>
        {preview !== undefined && (
          <>
            <ReportButton icon={Copy} {...buttonOf('copy', () => copy(preview))}>
              Copy diagnostics
            </ReportButton>
            <ReportButton
              icon={Save}
              aria-label="Save diagnostics"
              {...buttonOf('save', () => save(preview))}
            >
              Save diagnostics…
            </ReportButton>
          </>
        )}
      </div>
      {(status.state === 'ok' || status.state === 'error') && (
        <p
          role="status"
          className={mergeClassNames('wrap-anywhere select-text', status.state === 'error' && 'text-danger')}
        >
          {status.text}
        </p>
      )}
      <p className="text-muted text-xs">{DIAGNOSTICS_REDACTION_NOTE} Nothing is sent automatically.</p>
    </section>
  );
}

/** Shows a spinner in place of its icon while its own work runs. */
function ReportButton({
  icon: Icon,
  working,
  children,
  ...rest
}: ComponentProps<'button'> & { icon: LucideIcon; working: boolean }) {
  return (
    <Button variant="outline" {...rest}>
      {working ? <Spinner /> : <Icon aria-hidden />}
      {children}
    </Button>
  );
}

async function copy(text: string): Promise<string> {
  await api.writeClipboardText(text);
  return 'Diagnostics copied. Paste them into your email to support.';
}

/** Answers nothing when the user cancelled. */
async function save(text: string): Promise<string | undefined> {
  // The flags are collected at the time of the save, while the text is the one previewed.
  const reply = await api.diagnosticsExportBundle({ flags: collectDiagnosticsFlags(), bundle: text });
  if (reply.success) return `Saved to ${reply.filePath}. Attach the file to your email to support.`;
  if (reply.canceled) return undefined;
  // Thrown so that run shows it as an error, like a rejected call.
  throw new Error(reply.error);
}
