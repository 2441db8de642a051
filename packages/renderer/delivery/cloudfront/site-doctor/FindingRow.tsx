/*
 * Lays out one finding as a list item: the severity as a badge, then title, detail and, if there
 * is one, the resource. The caller supplies the action beside the text and whatever unfolds
 * beneath it, so the row keeps no state. It renders an `li` and therefore belongs inside a list.
 */
import type { SiteFinding } from '@corvane/bridge/delivery/siteDoctor.ts';
import type { ReactNode } from 'react';
import { StatusBadge } from '../../../ui/index.ts';

/**
 * Needs an entry for each severity that a finding can have, as the row destructures what it looks
 * up and would throw on a missing one. `as const` keeps the variants as literals instead of plain
 * strings.
 */
const severities = {
  error: { variant: 'danger', label: 'Problem' },
  warning: { variant: 'warning', label: 'Warning' },
  info: { variant: 'info', label: 'Suggestion' },
  ok: { variant: 'success', label: 'OK' },
} as const;

interface Props {
  finding: SiteFinding;
  action: ReactNode;
  /** Stands below. */
  children: ReactNode;
}

/** One thing that the doctor has looked at. */
export function FindingRow({ finding, action, children }: Props) {
  const { variant, label } = severities[finding.severity];
  return (
    <li className="flex flex-col gap-3 px-3.5 py-3">
      <div className="flex items-start gap-3">
        <div className="w-26 shrink-0">
          <StatusBadge variant={variant}>{label}</StatusBadge>
        </div>
        <div className="wrap-anywhere min-w-0 flex-1 select-text">
          <div className="font-medium">{finding.title}</div>
          <p className="text-muted">{finding.detail}</p>
          {finding.resource && <code className="font-mono text-muted text-xs">{finding.resource}</code>}
        </div>
        {action}
      </div>
      {children}
    </li>
  );
}
