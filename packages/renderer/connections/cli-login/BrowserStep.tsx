import { Button, CopyButton } from '../../ui/index.ts';
import { openExternalLink } from '../../window/index.ts';
import { Awaited } from '../browser-sign-in/Progress.tsx';

interface BrowserStepProps {
  /** Where to sign in, once it is known. */
  url: string | undefined;
  /** None once the user has signed in. */
  onCheckNow: (() => void) | undefined;
  onBack: () => void;
}

/** Waits until the user has signed in in the browser. */
export function BrowserStep({ url, onCheckNow, onBack }: BrowserStepProps) {
  if (!onCheckNow) return <Awaited>Setting up credentials...</Awaited>;
  return (
    <>
      {url && (
        <>
          <p>A browser window should have opened automatically.</p>
          <div className="grid gap-1.5">
            <p className="text-muted">If the browser didn't open, copy and paste this URL:</p>
            <div className="flex items-start gap-2 rounded-md border border-line bg-canvas p-2">
              <code className="wrap-anywhere min-w-0 flex-1 select-text font-mono text-xs">{url}</code>
              <CopyButton label="Copy authorization URL" text={url} message="Copied to clipboard" />
            </div>
          </div>
          <Button autoFocus onClick={() => openExternalLink(url)}>
            Open Authorization Page
          </Button>
        </>
      )}
      <Awaited>Waiting for authentication...</Awaited>
      <div className="flex justify-between gap-2">
        <Button variant="outline" onClick={onBack}>
          Back
        </Button>
        {/* The keys of an earlier login would pass for those of this one until the AWS CLI runs. */}
        <Button variant="outline" disabled={!url} onClick={onCheckNow}>
          Check Status Manually
        </Button>
      </div>
    </>
  );
}
