/*
 * Draws the search form of one index and shows what useVectorQuery brings back. The stats are read
 * first, because the form needs the dimension and the unfilterable keys. Everything typed is one
 * object held by useKeptEdits, from which each render derives whether a search may start.
 * Switching the mode changes only that field, so the question and the vector both survive it. The
 * button and the keyboard shortcuts all end in the same start function.
 */
import type { IndexAddress, IndexStats } from '@corvane/bridge/workbench/vectors.ts';
import { Search } from 'lucide-react';
import { SettingReading } from '../../../../bucket-settings/index.ts';
import { explainFailure } from '../../../../failures/index.ts';
import { useKeptEdits } from '../../../../hooks/useKeptEdits.ts';
import {
  Button,
  Field,
  InlineNotice,
  ModeSwitch,
  NumberField,
  runOnCommandEnter,
  Textarea,
  TextField,
} from '../../../../ui/index.ts';
import { readJsonObject } from '../readJsonObject.ts';
import type { PreviewSource } from '../SourcePreview.tsx';
import { useIndexStats } from '../useIndexes.ts';
import { countVectorValues, describeCount, notNumbers, readVectorValues } from '../vectorValues.ts';
import { FoundVectorList } from './FoundVectorList.tsx';
import { ModelField } from './ModelField.tsx';
import { useIndexModel } from './useIndexModel.ts';
import { useVectorQuery } from './useVectorQuery.ts';

interface Props {
  index: IndexAddress;
  indexArn: string;
  onPreview: PreviewSource;
}

/** Asks an index for what is nearest to a question, or to a vector of the user's. */
export function SimilaritySearch(props: Props) {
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

const modes = { words: 'In your words', vector: 'With a vector' };
/**
 * The number of results is held as text, as its field edits it, and becomes a number only when a
 * search starts. These values apply as long as nothing is kept for the index.
 */
const nothingTyped = { mode: 'words' as keyof typeof modes, text: '', vector: '', filter: '', topK: '10' };

function SearchForm({ index, indexArn, stats, onPreview }: Props & { stats: IndexStats }) {
  const { dimension, unfilterableKeys } = stats;
  // The key joins Region and index name, as in "us-east-1 docs", so that indexes of the same name
  // in two Regions do not share what was typed.
  const subject = { bucketName: index.bucketName, key: `${index.region} ${index.indexName}` };
  // The kept value is replaced as a whole, which is why each change below spreads typed before
  // setting its own field.
  const [typed = nothingTyped, keep] = useKeptEdits<typeof nothingTyped>('similarity search', subject);
  const { outcome, search, isSearching } = useVectorQuery();
  const model = useIndexModel(index, indexArn);
  const count = countVectorValues(typed.vector);
  const filter = readJsonObject(typed.filter);
  const isInWords = typed.mode === 'words';
  // In words, a question needs text beyond blanks and a known model. With a vector, the count must
  // equal the dimension exactly: for 1024 dimensions, 1023 values are refused, and so is the
  // negative count that marks text which is not numbers.
  const hasQuestion = isInWords ? typed.text.trim() !== '' && model.model : count === dimension;
  // An empty filter has neither value nor fault, so it passes here and the search goes out with an
  // undefined filter.
  const canSearch = hasQuestion && filter.fault === undefined;

  const start = () => {
    // Enter in the text field and the shortcut on the form call this directly, so the disabled
    // state of the button would not hold them back.
    if (!canSearch) return;
    const common = { ...index, topK: Number(typed.topK), filter: filter.value };
    // The text key is what makes useVectorQuery treat the input as a question in words; the other
    // branch must not carry it. Both assertions lean on canSearch, which has already required a
    // model here, or a matching count of values below.
    if (isInWords) void search({ ...common, text: typed.text.trim(), modelId: model.model! });
    else void search({ ...common, vector: readVectorValues(typed.vector)! });
  };

  return (
    <div className="grid gap-4" onKeyDownCapture={runOnCommandEnter(start)}>
      <ModeSwitch
        label="How to search"
        modes={modes}
        mode={typed.mode}
        onChange={(mode) => keep({ ...typed, mode })}
      />
      {isInWords ? (
        <>
          <TextField
            label="What are you looking for?"
            placeholder="How do I change the seal of the pump?"
            value={typed.text}
            onChange={(text) => keep({ ...typed, text })}
            onKeyDown={(event) => {
              // While an input method is composing, Enter confirms the characters being composed
              // and must not start a search.
              if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
              // The same key would tick what the review of costs asks.
              event.preventDefault();
              start();
            }}
          />
          <ModelField dimension={dimension} {...model} />
        </>
      ) : (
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
      )}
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
          {explainFailure(
            outcome.problem,
            undefined,
            isInWords ? 's3vectors:QueryVectors and bedrock:InvokeModel' : 's3vectors:QueryVectors',
          )}
        </InlineNotice>
      )}
      {outcome && 'vectors' in outcome && <FoundVectorList {...outcome} onPreview={onPreview} />}
    </div>
  );
}
