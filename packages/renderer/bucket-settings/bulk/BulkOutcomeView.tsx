import type { FailedObject } from '@corvane/bridge/bucket-settings/bulk.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { CircleCheck, CircleX } from 'lucide-react';
import type { ReactNode } from 'react';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import {
  Button,
  DialogBody,
  FramedDialogFooter,
  KeyName,
  mergeClassNames,
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '../../ui/index.ts';

/** How many objects a run has brought to some end. */
interface OutcomeCount {
  label: string;
  count: number;
  tone: 'success' | 'info' | 'danger';
}

interface Props {
  counts: readonly OutcomeCount[];
  failed: readonly FailedObject[];
  /** The failed objects that another run can still change: all, unless given. */
  left?: readonly FailedObject[];
  /** Goes back to what was filled in, for the objects with these keys alone. */
  onTryAgain: (keys: ReadonlySet<string>) => void;
  onClose: () => void;
  /** What else there is to say of the run. */
  children?: ReactNode;
}

/** More rows than anybody reads would hold up the window. */
const mostRows = 1000;

/**
 * The body and the buttons of a dialog after a run over many objects: how many have changed, and which have not, with the
 * reason.
 */
export function BulkOutcomeView({ counts, failed, left = failed, onTryAgain, onClose, children }: Props) {
  return (
    <>
      <DialogBody className="flex flex-col gap-4">
        <dl className="grid auto-cols-fr grid-flow-col gap-3">
          {counts.map((outcome) => (
            <CountTile key={outcome.label} {...outcome} />
          ))}
        </dl>
        {children}
        {failed.length > 0 && <Failures failed={failed} />}
      </DialogBody>
      <FramedDialogFooter>
        <Button
          variant={left.length > 0 ? 'outline' : 'default'}
          autoFocus={left.length === 0}
          onClick={onClose}
        >
          Close
        </Button>
        {left.length > 0 && (
          <Button onClick={() => onTryAgain(new Set(left.map(({ key }) => key)))}>
            Try {formatCount(left.length)} again
          </Button>
        )}
      </FramedDialogFooter>
    </>
  );
}

function Failures({ failed }: Pick<Props, 'failed'>) {
  const others = failed.length - mostRows;
  return (
    <section className="flex min-h-32 flex-col gap-2">
      <h3 className="font-medium">Failures</h3>
      <div className="overflow-y-auto rounded-md border border-line">
        {/* The reasons of AWS are long: each has a line of its own, under its object. */}
        <Table className="block *:block">
          <TableHeader className="sr-only">
            <TableRow>
              <TableHead>Key</TableHead>
              <TableHead>Code</TableHead>
              <TableHead>Error</TableHead>
            </TableRow>
          </TableHeader>
          <TableBody className="divide-y divide-line *:*:h-auto *:*:border-0 *:*:p-0">
            {failed.slice(0, mostRows).map(({ key, code, error }) => (
              <TableRow
                key={key}
                className="grid grid-cols-[minmax(0,1fr)_auto] items-baseline gap-x-4 gap-y-0.5 px-3 py-2"
              >
                <TableCell title={visibleName(key)} className="flex font-mono text-code">
                  <KeyName name={key} />
                </TableCell>
                <TableCell className="wrap-anywhere max-w-48 text-danger text-xs">
                  {visibleName(code)}
                </TableCell>
                <TableCell className="wrap-anywhere col-span-2 select-text text-muted text-xs">
                  {visibleName(error)}
                </TableCell>
              </TableRow>
            ))}
          </TableBody>
        </Table>
      </div>
      {others > 0 && <p className="text-muted">…and {pluralizeCount(others, 'more object')}</p>}
    </section>
  );
}

const colours = { success: 'text-success', info: 'text-info', danger: 'text-danger' };

function CountTile({ label, count, tone }: OutcomeCount) {
  const Icon = tone === 'danger' ? CircleX : CircleCheck;
  return (
    <div className="flex items-center justify-between gap-3 rounded-md border border-line px-3 py-2">
      <dt className="flex items-center gap-2 text-muted">
        <Icon aria-hidden className={mergeClassNames('size-4', count > 0 && colours[tone])} />
        {label}
      </dt>
      <dd className={mergeClassNames('font-semibold text-lg tabular-nums', count > 0 && colours[tone])}>
        {formatCount(count)}
      </dd>
    </div>
  );
}
