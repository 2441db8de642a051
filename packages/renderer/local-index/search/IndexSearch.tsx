/*
 * Searches the index while the user types and shows the matches. Text, order, history and row
 * limit form one question, which useIndexSearch turns into a reading, or into a fault if it cannot
 * be asked. Each control changes its part of the question through one function, which also sets
 * the limit back. A fault takes the place of the outcome and hides the rows, so results are not
 * shown beside a filter that does not fit them.
 */
import type { InventoryObjectRow } from '@corvane/bridge/local-index/inventory.ts';
import { Settings } from 'lucide-react';
import { useId, useState } from 'react';
import { FilterHelp } from '../../objects/index.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import {
  Button,
  Checkbox,
  IconButton,
  Label,
  SearchField,
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '../../ui/index.ts';
import { FoundRows } from './FoundRows.tsx';
import { type IndexQuestion, orders, useIndexSearch } from './useIndexSearch.ts';

interface Props {
  bucketName: string;
  onChoose: (row: InventoryObjectRow) => void;
  onOpenSettings: () => void;
}

/**
 * The limit for every new question. The larger one is used only when the user asks for more.
 */
const firstRows = 200;
/** No request brings more. */
const mostRows = 1000;

/** The field, the order, and what was found. */
export function IndexSearch({ bucketName, onChoose, onOpenSettings }: Props) {
  // Keeps the element ids unique on the page. They tie the label to its checkbox, and the field to
  // the line that tells the outcome or the fault.
  const id = useId();
  const [question, setQuestion] = useState<IndexQuestion>({
    text: '',
    order: 'key',
    withHistory: false,
    limit: firstRows,
  });
  // The order of the spreads matters: the limit falls back to 200 unless the change brings its
  // own. After "Show up to" has set 1000, typing another letter starts again at 200. Working from
  // the state before keeps two quick changes from overwriting each other.
  const change = (changed: Partial<IndexQuestion>) =>
    setQuestion((before) => ({ ...before, limit: firstRows, ...changed }));
  const { reading, fault, isSearching } = useIndexSearch(bucketName, question);
  // The button for more rows needs matches beyond the limit and a limit below 1000. With 350
  // matches it appears at 200 and goes once pressed; with 150 it does not appear. With 5000 it
  // goes as well, although 4000 matches remain unshown.
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-3 px-5 py-4">
      <div className="flex flex-wrap items-center gap-3">
        <div className="flex min-w-64 flex-1 items-center gap-1">
          <SearchField
            autoFocus
            label="Search the index"
            placeholder="A piece of the name, or a filter such as  size > 100MB AND *.log"
            spellCheck={false}
            aria-invalid={fault !== undefined}
            aria-describedby={`${id}outcome`}
            value={question.text}
            loading={isSearching && !fault}
            onChange={(event) => change({ text: event.target.value })}
            onClear={() => change({ text: '' })}
          />
          <FilterHelp onChoose={(text) => change({ text })} />
        </div>
        <Select
          value={question.order}
          onValueChange={(order) => change({ order: order as IndexQuestion['order'] })}
        >
          <SelectTrigger aria-label="Order" className="w-40">
            <SelectValue />
          </SelectTrigger>
          <SelectContent>
            {Object.entries(orders).map(([order, { label }]) => (
              <SelectItem key={order} value={order}>
                {label}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
        <div className="flex items-center gap-2">
          <Checkbox
            id={`${id}history`}
            checked={question.withHistory}
            onCheckedChange={(checked) => change({ withHistory: checked === true })}
          />
          <Label htmlFor={`${id}history`}>Old versions, too</Label>
        </div>
        <IconButton label="Index settings" onClick={onOpenSettings}>
          <Settings aria-hidden />
        </IconButton>
      </div>
      <p
        id={`${id}outcome`}
        role={fault ? 'alert' : 'status'}
        className={fault ? 'text-danger text-xs' : 'text-muted text-xs'}
      >
        {fault ?? (reading.isSuccess ? describe(reading.data) : 'Searching…')}
      </p>
      {reading.isError && <p role="alert">{reading.error.message}</p>}
      {reading.isSuccess && !fault && (
        <FoundRows rows={reading.data.rows} showsHistory={question.withHistory} onChoose={onChoose} />
      )}
      {reading.isSuccess &&
        !fault &&
        reading.data.totalMatched > question.limit &&
        question.limit < mostRows && (
          <Button
            variant="outline"
            className="self-center"
            loading={reading.isFetching}
            onClick={() => change({ limit: mostRows })}
          >
            Show up to {formatCount(mostRows)}
          </Button>
        )}
    </div>
  );
}

/**
 * Tells how many rows are shown only if some are missing: 350 matches with 200 rows give "350
 * matches, the first 200 shown".
 */
function describe({ totalMatched, rows }: { totalMatched: number; rows: readonly unknown[] }): string {
  if (totalMatched === 0) return 'Nothing in the index matches.';
  // pluralizeCount adds a plain s, so "350 matchs" is mended to "350 matches". The singular "1
  // match" does not fit the pattern and stays.
  const found = `${pluralizeCount(totalMatched, 'match').replace(/matchs$/, 'matches')}`;
  return rows.length < totalMatched ? `${found}, the first ${formatCount(rows.length)} shown` : found;
}
