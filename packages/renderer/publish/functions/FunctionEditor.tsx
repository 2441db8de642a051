/*
 * Loads one function and lets the user edit, test and publish it. `Editor` lays an unsaved draft
 * over the loaded version; saving drops the draft, and the loaded code counts again. Publishing is
 * offered only for a tested version that is also the loaded one, so an edit after the test closes
 * that way until the next test.
 */
import { javascriptLanguage } from '@codemirror/lang-javascript';
import type { EdgeFunction } from '@corvane/bridge/publish/edge.ts';
import { Suspense, useState } from 'react';
import { SettingReading } from '../../bucket-settings/index.ts';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { prettyJson } from '../../json-text/index.ts';
import { useRead } from '../../requests/index.ts';
import { Button, InlineNotice, LazyCodeEditor, ObstacleButton, Skeleton, TextField } from '../../ui/index.ts';
import { PublishDialog } from './PublishDialog.tsx';
import { useFunctionChanges } from './useFunctionChanges.ts';

/** Edits a function. What is not saved stays while the program runs. */
export function FunctionEditor({ name }: { name: string }) {
  const reading = useRead({
    key: ['cloudFront', 'function', name],
    request: () => api.zavuEdgeGetFunction({ name }),
    isGlobal: true,
  });
  return (
    <SettingReading
      reading={reading}
      what="function"
      permission="cloudfront:GetFunction"
      loadingText="Loading the function"
    >
      {(found) => <Editor found={found} />}
    </SettingReading>
  );
}

/**
 * Typing back to exactly the loaded code removes the draft, which turns “Save and test” into
 * “Test” again. The editor is read-only while a request runs, so nothing can be typed that the end
 * of a save would then throw away.
 */
function Editor({ found }: { found: EdgeFunction }) {
  const { name, eTag: seen, published } = found;
  /** With the version that it began with. */
  const [draft, setDraft] = useKeptEdits<{ code: string; eTag: string }>(`CloudFront function ${name}`);
  // Plain state, unlike the draft, so it starts over with each mount.
  const [path, setPath] = useState('/docs/');
  const [isPublishing, setPublishing] = useState(false);
  const { outcome, isPending, saveAndTest, publish } = useFunctionChanges(name);
  // A draft keeps the `eTag` of the version that it began with, even when a newer one has been
  // loaded since. Were `seen` sent instead, a draft begun on version 1 could overwrite a version 2
  // that its author never saw.
  const { code, eTag } = draft ?? { code: found.code, eTag: seen };
  // A test counts only for the version on screen. After a save the outcome carries the new `eTag`,
  // so it starts to count once the reading has caught up with that version; a draft rules it out
  // at once.
  const passed = outcome && 'test' in outcome && !draft && outcome.eTag === seen ? outcome : undefined;
  // Compares the text and not the version, so saving the very code that is live counts as
  // published. Without a published version `published` matches no code.
  const isPublished = !draft && published === found.code;
  // The order matters: live code that has just passed a test still gets the first message, as
  // there is nothing to publish.
  const obstacle = isPublished ? 'Visitors meet this code already' : passed ? undefined : 'Test it first';
  return (
    <>
      {draft && draft.eTag !== seen && !isPending && (
        <InlineNotice variant="warning" title="The function has changed since you began">
          Your code cannot be saved over that. Copy what you need of it, then{' '}
          <button type="button" className="underline" onClick={() => setDraft(undefined)}>
            load the current code
          </button>
          .
        </InlineNotice>
      )}
      <Suspense fallback={<Skeleton className="h-64" />}>
        <LazyCodeEditor
          aria-label={`Code of ${name}`}
          isForCode
          language={javascriptLanguage}
          className="h-72 overflow-hidden rounded-md border border-line-strong"
          value={code}
          {...(isPending
            ? { readOnly: true }
            : { onChange: (next) => setDraft(next === found.code ? undefined : { code: next, eTag }) })}
        />
      </Suspense>
      <div className="flex flex-wrap items-end gap-2">
        <div className="w-72">
          <TextField
            label="Test with a visitor of"
            className="font-mono text-xs"
            value={path}
            onChange={setPath}
          />
        </div>
        <Button
          variant="outline"
          loading={isPending && !isPublishing}
          onClick={() => saveAndTest({ code, eTag, path, isChanged: !!draft }, () => setDraft(undefined))}
        >
          {draft ? 'Save and test' : 'Test'}
        </Button>
        <ObstacleButton obstacle={obstacle} onClick={() => setPublishing(true)}>
          Publish…
        </ObstacleButton>
      </div>
      {outcome && 'failure' in outcome && (
        <InlineNotice variant="danger" title="It did not work">
          {outcome.failure}
        </InlineNotice>
      )}
      {passed && (
        <InlineNotice
          variant="success"
          title={`Passed, in ${passed.test.utilization} % of the time that it may take`}
        >
          <pre className="max-h-48 overflow-auto whitespace-pre-wrap font-mono text-ink text-xs">
            {[...passed.test.logs, prettyJson(passed.test.output)].join('\n')}
          </pre>
        </InlineNotice>
      )}
      {isPublishing && passed && (
        <PublishDialog
          found={found}
          isPending={isPending}
          onConfirm={() => publish(passed.eTag, () => setPublishing(false))}
          onClose={() => setPublishing(false)}
        />
      )}
    </>
  );
}
