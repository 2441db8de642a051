/*
 * Shows a running scan from its latest progress event. Message and findings come first; bar,
 * object count and current key are added once the total is known. It holds no state, so each new
 * event simply redraws it.
 */
import type { PiiProgressEvent } from '@corvane/bridge/security-scan/scans.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { KeyName, Progress, Spinner } from '../../ui/index.ts';

/** How far a scan is; it may have begun before there was any news of it. */
export function RunningScan({ progress = undefined }: { progress: PiiProgressEvent | undefined }) {
  // Without an event the destructuring falls back to an empty object: the text is then
  // "Scanning…", and the zeros hide the findings and the bar. The bar needs a total above 0, as
  // its value divides by it: 250 of 1000 objects give 100 * 250 / 1000 = 25.
  const { message, objectsScanned = 0, objectsTotal = 0, findings = 0, currentKey } = progress ?? {};
  return (
    <section aria-label="Running scan" className="grid gap-2 rounded-lg border border-line px-4 py-3">
      <div className="flex items-center gap-2">
        <Spinner />
        <span role="status" className="min-w-0 flex-1">
          {message ?? 'Scanning…'}
        </span>
        {findings > 0 && <span className="text-muted">{pluralizeCount(findings, 'finding')} so far</span>}
      </div>
      {objectsTotal > 0 && (
        <>
          <Progress aria-label="Scanned objects" value={(100 * objectsScanned) / objectsTotal} />
          <div className="flex gap-3 text-muted text-xs tabular-nums">
            <span className="shrink-0">
              {formatCount(objectsScanned)} of {pluralizeCount(objectsTotal, 'object')}
            </span>
            {currentKey && (
              <span className="flex min-w-0 flex-1 justify-end">
                <KeyName name={currentKey} />
              </span>
            )}
          </div>
        </>
      )}
      <p className="text-muted text-xs">The scan goes on when you close this dialog.</p>
    </section>
  );
}
