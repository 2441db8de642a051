/*
 * Shows distributions as a table, one row each, keyed by their ID so that a row keeps its state
 * when the list is read again in another order. The rows only display and hand on: copying and
 * opening the domain go to shared helpers, and changes to a distribution go to
 * `DistributionActions`.
 */
import type { ListedDistribution } from '@corvane/bridge/delivery/distributions.ts';
import { ExternalLink } from 'lucide-react';
import {
  CopyButton,
  DataTable,
  IconButton,
  StatusBadge,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '../../ui/index.ts';
import { openExternalLink } from '../../window/index.ts';
import { DistributionActions } from './manage/DistributionActions.tsx';

/** The distributions with what can be done with each. */
export function DistributionTable({ distributions }: { distributions: readonly ListedDistribution[] }) {
  // An empty list would leave the bare header, so the caller renders this table just when there
  // are rows.
  return (
    <DataTable stickyActions>
      <TableHeader>
        <TableRow>
          <TableHead>ID</TableHead>
          <TableHead>Domain name</TableHead>
          <TableHead>Status</TableHead>
          <TableHead>State</TableHead>
          <TableHead>Comment</TableHead>
          <TableHead className="text-right">Actions</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody>
        {distributions.map((distribution) => (
          <Row key={distribution.Id} distribution={distribution} />
        ))}
      </TableBody>
    </DataTable>
  );
}

function Row({ distribution }: { distribution: ListedDistribution }) {
  const { Id, DomainName, Status, Enabled, Comment } = distribution;
  // Long domains and comments are cut off on screen, but the copy button takes the whole domain
  // and the `title` holds the whole comment. A status other than "Deployed", a missing one
  // included, gets the warning colour, and a missing one reads "Unknown". A missing `Enabled`
  // reads as "Disabled". The comment uses `||`, so an empty string also becomes a dash.
  return (
    <TableRow>
      <TableCell className="select-text font-mono text-xs">{Id}</TableCell>
      <TableCell>
        <div className="flex items-center gap-0.5">
          <span className="max-w-72 select-text truncate">{DomainName}</span>
          <CopyButton
            label={`Copy domain ${DomainName}`}
            text={DomainName}
            message="Domain name copied to clipboard"
            failure="Could not copy the domain. Select and copy it manually."
          />
          <IconButton
            label={`Open ${DomainName} in browser`}
            compact
            onClick={() => openExternalLink(`https://${DomainName}`)}
          >
            <ExternalLink className="text-muted" />
          </IconButton>
        </div>
      </TableCell>
      <TableCell>
        <StatusBadge variant={Status === 'Deployed' ? 'success' : 'warning'} className="align-middle">
          {Status ?? 'Unknown'}
        </StatusBadge>
      </TableCell>
      <TableCell>
        <StatusBadge variant={Enabled ? 'success' : 'neutral'} icon={false} className="align-middle">
          {Enabled ? 'Enabled' : 'Disabled'}
        </StatusBadge>
      </TableCell>
      <TableCell>
        <div className="max-w-64 truncate" title={Comment}>
          {Comment || '—'}
        </div>
      </TableCell>
      <TableCell className="text-right">
        <DistributionActions distribution={distribution} />
      </TableCell>
    </TableRow>
  );
}
