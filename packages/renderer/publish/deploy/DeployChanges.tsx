/*
 * Draws a deploy plan for the user to look through: changed files as rows, hidden ones as names,
 * and foreign objects as a mere count. Each part is left out when it is empty. Long lists are cut
 * and the remainder is counted, which affects the display alone and not the plan.
 */
import type { DeployPlan } from '@corvane/bridge/publish/sites.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { ItemName, StatusPill } from '../../ui/index.ts';

/**
 * A row looks up its `kind` here without a fallback, so a new kind of change needs an entry before
 * it can be drawn.
 */
const kinds = {
  new: { tone: 'good', label: 'New' },
  changed: { tone: 'warn', label: 'Changed' },
  gone: { tone: 'bad', label: 'Deleted' },
} as const;

/** So many are shown. */
const most = 200;

/** The files that a deploy changes, and those that it leaves alone. */
export function DeployChanges({ plan: { changes, hidden, foreign } }: { plan: DeployPlan }) {
  // Of 250 changes, 200 get a row and a last item counts the other 50; of 23 hidden names, 20 are
  // written out and 3 counted. The path is the key of a row, so a plan may name each path only
  // once.
  return (
    <>
      {changes.length > 0 && (
        <ul
          aria-label="Changes"
          className="max-h-96 overflow-y-auto rounded-lg border border-line bg-surface"
        >
          {changes.slice(0, most).map(({ path, kind, size }) => (
            <li
              key={path}
              className="flex items-center gap-3 px-3 py-1.5 not-last:border-line not-last:border-b"
            >
              <span className="w-20 shrink-0">
                <StatusPill tone={kinds[kind].tone}>{kinds[kind].label}</StatusPill>
              </span>
              <span className="min-w-0 flex-1 truncate font-mono text-xs">
                <ItemName name={path} />
              </span>
              <span className="text-muted text-xs tabular-nums">{formatObjectSize(size)}</span>
            </li>
          ))}
          {changes.length > most && (
            <li className="px-3 py-1.5 text-muted">
              And {pluralizeCount(changes.length - most, 'more file')}
            </li>
          )}
        </ul>
      )}
      {hidden.length > 0 && (
        <p className="wrap-anywhere text-muted">
          Stays on this computer, as it is hidden:{' '}
          <span className="font-mono text-xs">{hidden.slice(0, 20).join(', ')}</span>
          {hidden.length > 20 && ` and ${pluralizeCount(hidden.length - 20, 'more')}`}
        </p>
      )}
      {foreign > 0 && (
        <p className="text-muted">
          {pluralizeCount(foreign, 'other object')} of the site will stay: no deploy has brought them there,
          or somebody has changed them since.
        </p>
      )}
    </>
  );
}
