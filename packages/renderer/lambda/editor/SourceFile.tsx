/*
 * Shows one file read-only, with its path as its label and its ending deciding the colours. The
 * path is also the key, so another file gets a fresh editor without the earlier one's scroll
 * position.
 */
import { Suspense } from 'react';
import { LazyCodeEditor, Skeleton } from '../../ui/index.ts';
import { codeLanguageForFile } from './codeLanguageForFile.ts';

/** Shows a file in the colours of its language. */
export function SourceFile({ path, content }: { path: string; content: string }) {
  return (
    <Suspense fallback={<Skeleton className="h-95" />}>
      <LazyCodeEditor
        key={path}
        aria-label={path}
        isForCode
        readOnly
        className="h-95 overflow-hidden rounded-md border border-line-strong"
        language={codeLanguageForFile(path)}
        value={content}
      />
    </Suspense>
  );
}
