/*
 * Shows the result of one simulated run: a notice of success or failure, then logs, recorded
 * writes and the return value, each only if there is something to show. It scrolls itself into
 * view once, when it is mounted. SimulationPanel removes it at the start of a run, so each new
 * result mounts it again and is scrolled to.
 */
import type { SimulationResult } from '@corvane/bridge/lambda/simulation.ts';
import { useEffect, useRef } from 'react';
import { Badge, InlineNotice } from '../../ui/index.ts';

/** How the handler has fared, and what it would have changed. */
export function SimulationOutcome({
  result: { success, result, logs, writes = [], error, durationMs },
}: {
  result: SimulationResult;
}) {
  const section = useRef<HTMLElement>(null);
  // It lies below the button that was pressed, out of sight.
  useEffect(() => {
    // It answers a promise in newer browsers, which React would call as the effect's end.
    section.current?.scrollIntoView({ block: 'nearest' });
  }, []);
  // A return value of null is shown as "null", while undefined, as from a handler that returns
  // nothing, has no section. Each write is one line, such as s3:PutObject with its parameters as
  // JSON.
  return (
    <section ref={section} aria-label="Simulation result" className="grid scroll-my-5 gap-3">
      <InlineNotice
        variant={success ? 'success' : 'danger'}
        title={
          <span className="flex items-center gap-2">
            {success ? 'Simulation passed' : 'Simulation failed'}
            <Badge variant="outline">{durationMs} ms</Badge>
          </span>
        }
      >
        {error && <pre className="wrap-anywhere whitespace-pre-wrap font-mono text-xs">{error}</pre>}
      </InlineNotice>
      {logs.length > 0 && <Output title="Logs" text={logs.join('\n')} />}
      {writes.length > 0 && (
        <Output
          title={`AWS calls that would change data (${writes.length})`}
          text={writes
            .map(({ service, operation, params }) => `${service}:${operation} ${JSON.stringify(params)}`)
            .join('\n')}
        />
      )}
      {success && result !== undefined && (
        <Output title="Return value" text={JSON.stringify(result, null, 2)} />
      )}
    </section>
  );
}

/**
 * The pre keeps the line breaks of joined logs, and long text scrolls within its own height.
 */
function Output({ title, text }: { title: string; text: string }) {
  return (
    <section>
      <h4 className="mb-1 font-medium text-xs">{title}</h4>
      <pre className="wrap-anywhere max-h-60 select-text overflow-y-auto whitespace-pre-wrap rounded-md bg-canvas p-3 font-mono text-xs">
        {text}
      </pre>
    </section>
  );
}
