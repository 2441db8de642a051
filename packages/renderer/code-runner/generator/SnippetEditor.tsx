/*
 * Shows the program in an editor that is loaded on demand. Changes go to `edit` and come back as
 * `code`, which is also what the copy button takes.
 */
import { Suspense } from 'react';
import { CopyButton, LazyCodeEditor, Spinner, ToolDialogPanel } from '../../ui/index.ts';
import { snippetGrammars } from './snippetLanguages.ts';
import type { useSnippet } from './useSnippet.ts';

/** The program, to read, to change and to copy. */
export function SnippetEditor({ snippet }: { snippet: ReturnType<typeof useSnippet> }) {
  const { code, language, edit, isGenerating } = snippet;
  // Stands in for two waits: for the Region that the program needs, and for the editor to load.
  // Sharing one element keeps the look the same when the first wait passes into the second.
  const waiting = (
    <div role="status" aria-label="Generating code" className="m-auto text-muted">
      <Spinner className="size-5" />
    </div>
  );
  return (
    <ToolDialogPanel className="relative flex min-h-32 flex-1">
      {isGenerating ? (
        waiting
      ) : (
        <Suspense fallback={waiting}>
          <LazyCodeEditor
            aria-label="Code"
            isForCode
            language={snippetGrammars[language]}
            value={code}
            onChange={edit}
            className="absolute inset-0"
          />
        </Suspense>
      )}
      <div className="absolute top-2 right-3">
        <CopyButton
          label="Copy Code"
          text={code}
          message="Code copied to clipboard."
          failure="Could not copy the code to clipboard."
        />
      </div>
    </ToolDialogPanel>
  );
}
