/*
 * Shows the cache rules of a distribution as a table and marks the one that serves a path the user
 * types. `CacheRules` draws the frame and mounts `Rules` only with a distribution, so that the
 * hook in there has an id to read. The rows keep the order of the rules, as the first that fits
 * wins, and two helpers put times and cache keys into words.
 */
import { useState } from 'react';
import { SettingReading } from '../../bucket-settings/index.ts';
import {
  DataTable,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
  TextField,
} from '../../ui/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';
import { type CacheRule, cacheRuleFor, formatSeconds } from './cacheRules.ts';
import { useCacheRules } from './useCacheRules.ts';

/** Shows which rule of a distribution is for which path, and what it does. */
export function CacheRules({ distributionId }: { distributionId: string | undefined }) {
  return (
    <WorkbenchPanel
      panel="cache-visualizer"
      title="Cache rules"
      description="CloudFront takes the first rule that fits a path. It says how long visitors get the copy of an edge location."
    >
      {distributionId ? (
        <Rules distributionId={distributionId} />
      ) : (
        <p className="text-muted">This needs an environment.</p>
      )}
    </WorkbenchPanel>
  );
}

function Rules({ distributionId }: { distributionId: string }) {
  // `reading` covers the distribution alone. If the policies cannot be read, the table still
  // appears, with 'Not known' in the cells that depend on them.
  const { reading, rules = [] } = useCacheRules(distributionId);
  const [path, setPath] = useState('');
  // An empty field must choose nothing, as `cacheRuleFor` would read it as '/' and mark a row
  // before anything is typed. The row is found by identity, so `chosen` has to come from the same
  // `rules` array that is drawn.
  const chosen = path ? cacheRuleFor(rules, path) : undefined;
  return (
    <SettingReading
      reading={reading}
      what="cache rules"
      permission="cloudfront:GetDistribution"
      loadingText="Loading cache rules"
    >
      {() => (
        <>
          <div className="max-w-96">
            <TextField
              label="Which rule is for"
              placeholder="/docs/index.html"
              className="font-mono text-xs"
              value={path}
              onChange={setPath}
            />
          </div>
          <DataTable>
            <TableHeader>
              <TableRow>
                <TableHead>Paths</TableHead>
                <TableHead>Kept for</TableHead>
                <TableHead>Copies differ by</TableHead>
                <TableHead>Policy</TableHead>
              </TableRow>
            </TableHeader>
            <TableBody>
              {rules.map((rule) => (
                <TableRow
                  key={rule.pattern}
                  {...(rule === chosen && { 'aria-current': true, className: 'bg-selected/50' })}
                >
                  <TableCell className="select-text font-mono text-xs">
                    {rule.pattern === '*' ? (rules.length > 1 ? 'All others' : 'All') : rule.pattern}
                  </TableCell>
                  <TableCell>{describeTimes(rule)}</TableCell>
                  <TableCell>{describeCounted(rule)}</TableCell>
                  <TableCell className="select-text text-muted">{rule.policy}</TableCell>
                </TableRow>
              ))}
            </TableBody>
          </DataTable>
        </>
      )}
    </SettingReading>
  );
}

function describeTimes({ kept }: CacheRule): string {
  if (!kept) return 'Not known';
  // A longest time of 0 means no copy is kept, whatever the other two say, so it is tested first.
  if (!kept.most) return 'Not at all';
  const { least, usual, most } = kept;
  // With equal bounds the file's own headers cannot change the time, and one figure is enough. For
  // 0, 86,400 and 31,536,000 seconds the text is '1 day, or as the file says, up to 365 days'.
  return least === most
    ? formatSeconds(usual)
    : `${formatSeconds(usual)}, or as the file says, up to ${formatSeconds(most)}`;
}

/**
 * The path is part of the key in any case, so it leads the text. A query string, no cookies and
 * the header 'Origin' give 'Path, query string, Origin'.
 */
function describeCounted({ counted }: CacheRule): string {
  // Must not read 'Path only', which would claim that nothing else counts when the policy is
  // merely unread.
  if (!counted) return 'Not known';
  const { query, cookies, headers } = counted;
  const parts = [...(query ? ['query string'] : []), ...(cookies ? ['cookies'] : []), ...headers];
  return parts.length ? `Path, ${parts.join(', ')}` : 'Path only';
}
