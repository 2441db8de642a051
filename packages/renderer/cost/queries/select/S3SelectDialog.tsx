/*
 * Lets the user query one object with S3 Select and shows the answer in the same dialog. The
 * object's headers are asked for while the dialog is open and, together with the key, suggest an
 * input format and a compression, which the user's own choices override. A run sends the trimmed
 * expression with these settings through useS3Select. Its result or its problem lands in one
 * state, which decides between the first notice, SelectOutcome and SelectProblem.
 */
import type {
  SelectCompression,
  SelectInputFormat,
  SelectOutputFormat,
} from '@corvane/bridge/cost/queries.ts';
import { Play, TableProperties } from 'lucide-react';
import { useState } from 'react';
import { dataOf, ReviewDeclined, useSingleFlight } from '../../../requests/index.ts';
import { Button, ChoiceField, InlineNotice, PageState, shortenName, WorkDialog } from '../../../ui/index.ts';
import { shortcutLabel, type ToolDialogProps } from '../../../window/index.ts';
import { SqlEditor } from '../SqlEditor.tsx';
import { QueriedObjectFacts } from './QueriedObjectFacts.tsx';
import { SelectOutcome } from './SelectOutcome.tsx';
import { SelectProblem } from './SelectProblem.tsx';
import {
  compressionForKey,
  compressionMismatchWarning,
  detectSelectInputFormat,
  hasJsonLines,
} from './storedAs.ts';
import { useObjectInfo } from './useObjectInfo.ts';
import { type Selected, useS3Select } from './useS3Select.ts';

/**
 * Serves as both the starting text and the placeholder, so an emptied editor still shows a working
 * example.
 */
const firstExpression = 'SELECT * FROM s3object s LIMIT 10';
const inputFormats: Record<SelectInputFormat, string> = { CSV: 'CSV', JSON: 'JSON', PARQUET: 'Parquet' };
const compressions: Record<SelectCompression, string> = { NONE: 'None', GZIP: 'GZIP', BZIP2: 'BZIP2' };
const outputFormats: Record<SelectOutputFormat, string> = { CSV: 'CSV', JSON: 'JSON' };

/** Asks one object what it holds, without downloading it. Mount it anew for each opening. */
export function S3SelectDialog({ isOpen, onOpenChange, openTool, objectKey, ...subject }: ToolDialogProps) {
  const { bucketName, currentPath, items } = subject;
  const object = { bucketName, key: objectKey };
  const reading = useObjectInfo(object, isOpen);
  const info = dataOf(reading);
  const [expression, setExpression] = useState(firstExpression);
  // Holds only what the user has picked. A missing field keeps following the detection below, so
  // headers that arrive late can change a suggestion but not a choice.
  const [chosen, setChosen] = useState<{ format?: SelectInputFormat; compression?: SelectCompression }>({});
  const [outputFormat, setOutputFormat] = useState<SelectOutputFormat>('CSV');
  // Holds a result or a problem, never both, and is undefined until a run has ended with either.
  // Starting another run doesn't clear it, so the earlier outcome stays on screen until a new one
  // replaces it.
  const [outcome, setOutcome] = useState<{ selected: Selected } | { problem: unknown }>();
  const select = useS3Select();

  // The content type counts only if the key has no known ending: `export` is read as CSV at first
  // and turns to JSON once the headers say application/json.
  const inputFormat = chosen.format ?? detectSelectInputFormat(objectKey, info?.contentType);
  const isParquet = inputFormat === 'PARQUET';
  // The hint from the headers beats the key. Without one, `sales.csv.gz` gives GZIP and
  // `sales.csv` gives NONE.
  const found = info?.compressionHint ?? compressionForKey(objectKey);
  // Parquet overrules the choice without erasing it: GZIP picked for CSV becomes NONE under
  // Parquet and is GZIP again after switching back.
  const compression = isParquet ? 'NONE' : (chosen.compression ?? found);
  // Held back while the headers are being read, because they can still change which compression is
  // expected.
  const warning =
    isParquet || reading.isPending
      ? undefined
      : compressionMismatchWarning({ key: objectKey, info }, compression);

  const { run, isPending: isRunning } = useSingleFlight(async () => {
    try {
      // Optional fields are left out rather than sent empty, as spreading `false` adds nothing. An
      // `events.ndjson.bz2` with the detected settings goes out with BZIP2 and LINES; a plain
      // `a.json` gets neither field.
      const selected = await select({
        ...object,
        expression: expression.trim(),
        inputFormat,
        outputFormat,
        ...(compression !== 'NONE' && { compressionType: compression }),
        ...(inputFormat === 'JSON' && hasJsonLines(objectKey) && { jsonType: 'LINES' }),
      });
      setOutcome({ selected });
    } catch (problem) {
      // Declining the review isn't a failed query, so whatever was shown before stays.
      if (!(problem instanceof ReviewDeclined)) setOutcome({ problem });
    }
  });
  // Checked in two places: it disables the button, and the editor's `onRun` tests it again because
  // that path doesn't go through the button.
  const canRun = expression.trim() !== '';

  // The description shows the part of the key after its last slash. A key such as `logs/` has
  // nothing there, so the whole key is used instead. Closing is ignored during a run, and the
  // close button is hidden for that time.
  return (
    <WorkDialog
      open={isOpen}
      onOpenChange={(next) => !isRunning && onOpenChange(next)}
      hideClose={isRunning}
      className="w-[95%] max-w-5xl"
      title={
        <>
          <TableProperties aria-hidden />
          S3 Select Query
        </>
      }
      description={`Run SQL queries on ${shortenName(objectKey.slice(objectKey.lastIndexOf('/') + 1) || objectKey)}`}
    >
      <div className="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto px-5 py-4">
        <QueriedObjectFacts reading={reading} />
        <SqlEditor
          label="SQL expression"
          placeholder={firstExpression}
          query={expression}
          onChange={setExpression}
          onRun={() => canRun && run()}
          className="h-24"
        />
        <div className="flex shrink-0 flex-wrap items-end gap-3 [&>div]:w-36">
          <ChoiceField
            label="Input format"
            choices={inputFormats}
            value={inputFormat}
            onChange={(format) => setChosen({ ...chosen, format })}
          />
          <div
            title={
              isParquet
                ? 'Parquet objects use their own internal compression'
                : 'Compression of the stored object'
            }
          >
            <ChoiceField
              label="Compression"
              choices={compressions}
              value={compression}
              disabled={isParquet}
              onChange={(next) => setChosen({ ...chosen, compression: next })}
            />
          </div>
          <ChoiceField
            label="Output format"
            choices={outputFormats}
            value={outputFormat}
            onChange={setOutputFormat}
          />
          <Button
            className="ml-auto"
            disabled={!canRun}
            loading={isRunning}
            title={`Run query (${shortcutLabel('⌘↵')})`}
            onClick={run}
          >
            <Play aria-hidden />
            {isRunning ? 'Running…' : 'Run query'}
          </Button>
        </div>
        {warning && (
          <InlineNotice variant="warning" title="Check the compression">
            {warning}
          </InlineNotice>
        )}
        {!outcome ? (
          <BeforeFirstQuery />
        ) : 'selected' in outcome ? (
          <SelectOutcome selected={outcome.selected} />
        ) : (
          <SelectProblem
            problem={outcome.problem}
            onAskAthena={() => openTool('athena', { bucketName, currentPath })}
            onDownload={() => openTool('object-download', { bucketName, currentPath, items })}
          />
        )}
      </div>
    </WorkDialog>
  );
}

/**
 * Also stays in place after a declined review, since that sets no outcome.
 */
function BeforeFirstQuery() {
  return (
    <>
      <InlineNotice title="S3 Select availability">
        On AWS, S3 Select is available only to eligible existing customers; AWS closed access to new customers
        on July 25, 2024. AWS also does not support S3 Select for directory buckets or S3 on Outposts.
        Compatible storage providers may have different support. You can query data with Athena or download
        the object for local analysis.
      </InlineNotice>
      <PageState
        variant="empty"
        title="No results yet"
        description="What the query finds shows here."
        className="flex-1"
      />
    </>
  );
}
