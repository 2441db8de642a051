/*
 * Shows a presigned URL in a small panel where it can be selected, copied, opened or dismissed. It
 * keeps neither the link nor its age: the caller owns both and takes the panel away on onDismiss.
 */
import { Copy, ExternalLink, X } from 'lucide-react';
import { Button, IconButton, useCopyText } from '../../ui/index.ts';
import { openExternalLink } from '../../window/index.ts';

/** A link that was just made, to copy or to open. */
export function QuickLink({ url, onDismiss }: { url: string; onDismiss: () => void }) {
  const copyText = useCopyText();
  // Both outcomes are given their words here. If the clipboard refuses, the URL can still be
  // selected by hand in the panel.
  const copy = () =>
    copyText(url, {
      copied: { title: 'Copied', message: 'Presigned URL copied to clipboard.' },
      failed: { title: 'Copy failed', message: 'Clipboard access denied.' },
    });
  // The 15 minutes are plain text here and belong with the lifetime that useQuickLink asks for, 15
  // * 60 seconds. Change them together.
  return (
    <section aria-label="Presigned URL (15 min)" className="rounded-md border border-line bg-canvas p-3 pt-2">
      <div className="flex items-center">
        <p className="mr-auto font-medium text-xs">Presigned URL (15 min)</p>
        <IconButton label="Dismiss" compact className="-mr-1.5 text-muted" onClick={onDismiss}>
          <X />
        </IconButton>
      </div>
      <p className="max-h-25 select-text overflow-y-auto break-all font-mono text-code">{url}</p>
      <div className="mt-2 flex gap-1.5">
        <Button size="sm" variant="outline" aria-label="Copy presigned URL" onClick={copy}>
          <Copy />
          Copy
        </Button>
        <Button
          size="sm"
          variant="outline"
          aria-label="Open presigned URL in a new tab"
          onClick={() => openExternalLink(url)}
        >
          <ExternalLink />
          Open
        </Button>
      </div>
    </section>
  );
}
