import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { ReactNode } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import { KeyName, Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '../../ui/index.ts';

interface Props {
  label: string;
  /** Heads what is said of each key. */
  heading: string;
  /** How the column of the texts looks. */
  textLook?: string;
  rows: readonly { key: string; action?: ReactNode; text: string }[];
  /** How many keys there are in all. */
  count: number;
  /** Says that so many are not shown. */
  describeRest?: (count: number) => string;
}

/** Keys, and what there is to say of each: the first of them, when there are very many. */
export function KeyTable({
  label,
  heading,
  textLook = 'wrap-anywhere w-1/2 select-text',
  rows,
  count,
  describeRest = (rest) => `${formatCount(rest)} more`,
}: Props) {
  const hasActions = rows.some(({ action }) => action);
  return (
    <Table aria-label={label} className="table-fixed [--spacing-row:var(--spacing-row-dense)]">
      {/* The dialog scrolls, and has this much room above its content. */}
      <TableHeader className="sticky -top-5 z-10 bg-floating">
        <TableRow>
          {hasActions && <TableHead className="w-24">Action</TableHead>}
          <TableHead>Key</TableHead>
          <TableHead className={textLook}>{heading}</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody className="[&_td]:py-2 [&_td]:align-top">
        {rows.map(({ key, action, text }) => (
          <TableRow key={key}>
            {hasActions && <TableCell>{action}</TableCell>}
            <TableCell title={visibleName(key)}>
              <div className="flex">
                <KeyName name={key} />
              </div>
            </TableCell>
            <TableCell className={`text-muted ${textLook}`}>{visibleName(text)}</TableCell>
          </TableRow>
        ))}
        {count > rows.length && (
          <TableRow>
            <TableCell colSpan={3} className="text-center text-muted">
              + {describeRest(count - rows.length)}
            </TableCell>
          </TableRow>
        )}
      </TableBody>
    </Table>
  );
}

/** A reason with its code, unless it names that itself. */
export function reasonWithCode({ error, code }: { error: string; code: string }): string {
  return code && !error.includes(code) ? `${error} (${code})` : error;
}
