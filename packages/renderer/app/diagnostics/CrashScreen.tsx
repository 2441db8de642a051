/*
 * Draws the full-window crash page and builds a pre-filled mail to support from the error that was
 * caught. AppErrorBoundary hands in the error and the way back. The endpoints of the current and
 * the saved connections are read from their stores on each draw, so that the mail can be redacted
 * with them. Copying the address is a separate path with its own state in CopyButton.
 */
import { SUPPORT_REPLY_HOURS, supportEmail } from '@corvane/bridge/app/product.ts';
import { Check, Mail, TriangleAlert } from 'lucide-react';
import { useRef, useState } from 'react';
import { credentialsStore, savedAccountsStore } from '../../connections/index.ts';
import { Button } from '../../ui/index.ts';
import { buildCrashReportMailto } from './crashReportMailto.ts';

interface CrashScreenProps {
  error: unknown;
  /**
   * Missing on the first draw after a crash: the boundary first sets the error alone and adds this
   * in componentDidCatch. The mail link is built anew on the draw that follows.
   */
  componentStack?: string | null | undefined;
  /**
   * Clears the boundary's crash, so the same children are drawn again; if they throw again, this
   * screen returns.
   */
  onTryAgain: () => void;
}

/** Takes the whole window when the interface has failed, so it needs nothing of it. */
export function CrashScreen({ error, componentStack, onTryAgain }: CrashScreenProps) {
  return (
    <main className="grid min-h-dvh place-content-center justify-items-center gap-4 p-6 text-center">
      <span className="grid size-14 place-content-center rounded-full bg-warning-surface text-warning">
        <TriangleAlert aria-hidden className="size-6" />
      </span>
      <div role="alert" className="grid justify-items-center gap-2">
        <h1 className="font-semibold text-xl">Corvane crashed</h1>
        <p className="max-w-[44ch] text-balance text-base text-muted">
          Sorry about that. Email the developer below and your issue will be resolved within the next{' '}
          {SUPPORT_REPLY_HOURS} hours.
        </p>
      </div>
      <section
        aria-label="Contact"
        className="grid w-[min(26.25rem,90vw)] gap-3 rounded-lg border border-line bg-surface p-4 shadow-sheet"
      >
        <div className="flex items-center gap-2 text-left">
          <span className="text-muted">Contact</span>
          <span className="wrap-anywhere flex-1 select-all font-medium">{supportEmail}</span>
          <CopyButton />
        </div>
        <Button asChild className="w-full">
          <a
            href={buildCrashReportMailto(error, { componentStack }, customEndpoints())}
            target="_blank"
            rel="noopener noreferrer"
          >
            <Mail aria-hidden />
            Email developer with crash details
          </a>
        </Button>
        <p className="text-balance text-muted text-xs">
          We reply within {SUPPORT_REPLY_HOURS} hours. The email is pre-filled with the error so you only need
          to add what you were doing.
        </p>
      </section>
      <div className="flex gap-2">
        <Button variant="outline" onClick={() => location.reload()}>
          Refresh
        </Button>
        <Button variant="outline" onClick={onTryAgain}>
          Try Again
        </Button>
      </div>
    </main>
  );
}

/**
 * Reads the stores with getState, without subscribing to them. The current connection comes first,
 * then the saved accounts, and one that has no endpoint stays in the list as undefined.
 */
function customEndpoints(): (string | undefined)[] {
  const connections = [credentialsStore.getState(), ...savedAccountsStore.getState().accounts];
  return connections.map(({ endpointUrl }) => endpointUrl);
}

function CopyButton() {
  const [copied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const copy = async () => {
    try {
      await navigator.clipboard.writeText(supportEmail);
    } catch {
      // The address stands beside the button, to be selected.
      return;
    }
    setCopied(true);
    // Restarts the two seconds on a repeated click. Without it, a second click after 1.5 s would
    // lose its 'Copied' half a second later to the first timer.
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setCopied(false), 2_000);
  };
  return (
    <Button variant="outline" size="sm" aria-label="Copy email address" onClick={copy}>
      {copied && <Check aria-hidden />}
      {copied ? 'Copied' : 'Copy'}
    </Button>
  );
}
