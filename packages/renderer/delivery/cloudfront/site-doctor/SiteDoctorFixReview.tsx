/*
 * Shows a proposed fix in full before it is applied: each change with its value before and after,
 * then the warnings and the permissions it needs. The only state is the tick that says the changes
 * were looked over, and the apply button stays disabled without it. Applying itself is up to the
 * caller, who reports back through `applying`. `formatFixValue` turns values of unknown type into
 * text for the table.
 */
import type { SiteFix } from '@corvane/bridge/delivery/siteDoctor.ts';
import { Wrench } from 'lucide-react';
import { useState } from 'react';
import {
  Acknowledgement,
  Badge,
  Button,
  DataTable,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '../../../ui/index.ts';

interface Props {
  /**
   * Changes are keyed by resource and path together, so a fix may list each such pair only once.
   * Warnings and permissions are keyed by their own text.
   */
  fix: SiteFix;
  /**
   * True only while this very fix is applied. It locks the tick, so that consent cannot be
   * withdrawn halfway.
   */
  applying: boolean;
  /**
   * Called from the button and also from the acknowledgement's `onConfirm`, so the caller has to
   * cope with being asked twice. It does so by passing a function that runs one at a time.
   */
  onApply: () => void;
}

/** Shows all that a fix changes. It can be applied once the user says that they have looked it over. */
export function SiteDoctorFixReview({ fix, applying, onApply }: Props) {
  const { title, summary, changes, warnings, permissions } = fix;
  // Lives as long as the panel is unfolded. Folding it up or getting a fix with another
  // fingerprint removes the panel, and the next one starts without the tick.
  const [isReviewed, setReviewed] = useState(false);
  // `bringIntoView` is one function for all renders, so React calls it when the panel appears and,
  // with null, when it goes. Written inline, it would run at each render and scroll again at each
  // tick. With `nearest` the page moves no further than it must, and not at all if the panel is in
  // view.
  return (
    <div
      ref={bringIntoView}
      className="flex flex-col gap-3 rounded-md border border-line-strong bg-canvas p-3.5"
    >
      <div>
        <h3 className="font-medium">{title}</h3>
        <p className="text-muted">{summary}</p>
      </div>
      <section aria-label="Changes" className="flex flex-col gap-1.5">
        <h4 className="font-medium text-xs">Changes ({changes.length})</h4>
        <DataTable stickyHeader className="max-h-64 shrink-0 [&>table]:min-w-0 [&>table]:table-fixed">
          <TableHeader>
            <TableRow>
              <TableHead className="w-[30%]">Resource · path</TableHead>
              <TableHead className="w-1/4">Before</TableHead>
              <TableHead>After</TableHead>
            </TableRow>
          </TableHeader>
          <TableBody>
            {changes.map(({ resource, path, before, after }) => (
              <TableRow key={`${resource} ${path}`}>
                <TableCell className="wrap-anywhere select-text whitespace-normal py-2 align-top font-mono text-xs">
                  <div className="text-muted">{resource}</div>
                  <div>{path}</div>
                </TableCell>
                <ValueCell value={before} className="text-danger" />
                <ValueCell value={after} className="text-success" />
              </TableRow>
            ))}
          </TableBody>
        </DataTable>
      </section>
      {!!warnings.length && (
        <ul className="list-disc space-y-1 pl-5">
          {warnings.map((warning) => (
            <li key={warning}>{warning}</li>
          ))}
        </ul>
      )}
      <div className="flex flex-wrap gap-1.5">
        {permissions.map((permission) => (
          <Badge key={permission} variant="outline" className="font-mono">
            {permission}
          </Badge>
        ))}
      </div>
      <div className="flex flex-wrap items-center justify-between gap-3">
        <div className="min-w-64 flex-1">
          <Acknowledgement
            label={`I reviewed the changes for ${title}`}
            checked={isReviewed}
            disabled={applying}
            onChange={setReviewed}
            onConfirm={onApply}
          >
            I reviewed these changes. Distribution updates use the previewed ETag and are rejected if the
            configuration changed meanwhile.
          </Acknowledgement>
        </div>
        <Button size="sm" disabled={!isReviewed} loading={applying} loadingText="Applying…" onClick={onApply}>
          <Wrench aria-hidden />
          Apply fix
        </Button>
      </div>
    </div>
  );
}

/** All of it, also the button at its end. */
const bringIntoView = (review: HTMLElement | null) => review?.scrollIntoView({ block: 'nearest' });

/**
 * The value sits in a `pre`, so the indentation of JSON survives, while long words may still break
 * to fit the narrow column.
 */
function ValueCell({ value, className }: { value: unknown; className: string }) {
  return (
    <TableCell className="select-text whitespace-normal py-2 align-top">
      <pre className={`wrap-anywhere whitespace-pre-wrap font-mono text-xs ${className}`}>
        {formatFixValue(value)}
      </pre>
    </TableCell>
  );
}

function formatFixValue(value: unknown): string {
  // Undefined means that there is nothing on this side, such as before a setting is first made. It
  // needs its own case, since `JSON.stringify` gives undefined for it and no text. A null is a
  // value and prints as null.
  if (value === undefined) return '—';
  // A string is shown bare, without quotes: index.html. Anything else is printed as JSON, indented
  // by two.
  return typeof value === 'string' ? value : JSON.stringify(value, null, 2);
}
