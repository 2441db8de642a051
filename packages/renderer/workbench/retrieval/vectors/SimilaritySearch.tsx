/*
 * Takes a query vector, an optional metadata filter and a number of results, and searches one
 * index with them. The index's stats are loaded first, because its dimension decides whether the
 * typed vector fits. The typed texts are kept per index and parsed on each render, and those
 * results drive both the hints and whether a search may start. The hook's outcome then holds
 * either a problem to explain or the vectors to list.
 */
import type { IndexAddress, IndexStats } from '@corvane/bridge/workbench/vectors.ts';
import { Search } from 'lucide-react';
import { SettingReading } from '../../../bucket-settings/index.ts';
import { explainFailure } from '../../../failures/index.ts';
import { useKeptEdits } from '../../../hooks/useKeptEdits.ts';
import {
  Button,
  Field,
  InlineNotice,
  NumberField,
  runOnCommandEnter,
  Textarea,
  TextField,
} from '../../../ui/index.ts';
import { FoundVectors } from './FoundVectors.tsx';
import { readJsonObject } from './readJsonObject.ts';
import type { PreviewSource } from './SourcePreview.tsx';
import { useIndexStats } from './useIndexes.ts';
import { useVectorQuery } from './useVectorQuery.ts';
import { countVectorValues, describeCount, notNumbers, readVectorValues } from './vectorValues.ts';

interface Props {
  index: IndexAddress;
  onPreview: PreviewSource;
}

/** Asks an index for the vectors that are nearest to one of the user's. */
export function SimilaritySearch(props: Props) {
  // The form is rendered from inside the reading, so it can rely on stats being there.
  return (
    <SettingReading
      reading={useIndexStats(props.index)}
      what="index"
      permission="s3vectors:GetIndex"
      loadingText="Loading the index"
    >
      {(stats) => <SearchForm stats={stats} {...props} />}
    </SettingReading>
  );
}

/**
 * The values are the raw text of the fields, the number of results included, so half-typed input
 * survives as it is.
 */
const nothingTyped = { vector: '', filter: '', topK: '10' };

function SearchForm({ index, stats, onPreview }: Props & { stats: IndexStats }) {
  const { dimension, unfilterableKeys } = stats;
  // Ties the kept text to bucket and index, so that what was typed for one index does not turn up
  // in another.
  const subject = { bucketName: index.bucketName, key: index.indexName };
  const [typed = nothingTyped, keep] = useKeptEdits<typeof nothingTyped>('similarity search', subject);
  const { outcome, search, isSearching } = useVectorQuery();
  // A count below zero stands for text that is not a list of numbers. It is shown as a fault,
  // while a wrong but readable count is described in the hint.
  const count = countVectorValues(typed.vector);
  const filter = readJsonObject(typed.filter);
  // The count has to equal the dimension exactly: for an index of 1024 dimensions, 1023 values
  // keep the button disabled. An unreadable filter blocks the search too.
  const canSearch = count === dimension && filter.fault === undefined;

  // The guard is needed besides the disabled button, because the keyboard shortcut calls this
  // function directly.
  const start = () => {
    if (!canSearch) return;
    // The assertion rests on the guard above, as the count has matched the dimension by then.
    const vector = readVectorValues(typed.vector)!;
    // The promise is not awaited, since the result is read from the hook's outcome. The typed "10"
    // becomes the number 10 here.
    void search({ ...index, vector, topK: Number(typed.topK), filter: filter.value });
  };

  return (
    <div className="grid gap-4" onKeyDownCapture={runOnCommandEnter(start)}>
      <Field
        label="Query vector"
        fault={count < 0 ? notNumbers : undefined}
        hint={count < 0 ? undefined : describeCount(count, dimension)}
      >
        {(attributes) => (
          <Textarea
            {...attributes}
            className="max-h-40 font-mono text-code"
            placeholder="[0.12, -0.5, …]"
            value={typed.vector}
            onChange={({ target }) => keep({ ...typed, vector: target.value })}
          />
        )}
      </Field>
      <div className="grid @2xl:grid-cols-[1fr_6rem_auto] items-start gap-4">
        <TextField
          label="Metadata filter (optional)"
          className="font-mono text-code"
          placeholder='{"year": {"$gte": 2025}}'
          value={typed.filter}
          fault={filter.fault}
          hint={
            unfilterableKeys.length > 0 ? `Cannot be filtered by: ${unfilterableKeys.join(', ')}` : undefined
          }
          onChange={(next) => keep({ ...typed, filter: next })}
        />
        <NumberField
          label="Results"
          min={1}
          max={100}
          value={typed.topK}
          onChange={(topK) => keep({ ...typed, topK })}
        />
        <Button className="@2xl:mt-6.5 w-fit" disabled={!canSearch} loading={isSearching} onClick={start}>
          <Search aria-hidden />
          Search
        </Button>
      </div>
      {outcome && 'problem' in outcome && (
        <InlineNotice variant="danger" title="The search has failed">
          {explainFailure(outcome.problem, undefined, 's3vectors:QueryVectors')}
        </InlineNotice>
      )}
      {outcome && 'vectors' in outcome && <FoundVectors {...outcome} onPreview={onPreview} />}
    </div>
  );
}
