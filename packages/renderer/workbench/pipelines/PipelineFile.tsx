import { javascriptLanguage } from '@codemirror/lang-javascript';
import { pythonLanguage } from '@codemirror/lang-python';
import { type Language, StreamLanguage } from '@codemirror/language';
import { yaml } from '@codemirror/legacy-modes/mode/yaml';
import { Copy } from 'lucide-react';
import { Suspense } from 'react';
import { Button, LazyCodeEditor, Skeleton, useCopyText } from '../../ui/index.ts';

/** By the ends of the files' names. */
const languages: Record<string, Language> = {
  mjs: javascriptLanguage,
  py: pythonLanguage,
  yaml: StreamLanguage.define(yaml),
};

interface Props {
  /** What is copied, as in "handler". */
  name: string;
  /** Where it belongs in a project. */
  file: string;
  text: string;
}

/** A file of a pipeline, to be copied into a project of the user's own. */
export function PipelineFile({ name, file, text }: Props) {
  const copyText = useCopyText();
  const copy = () =>
    copyText(text, {
      copied: { title: 'Copied', message: `Save it as ${file}.` },
      failed: { message: 'Select the text and copy it yourself.' },
    });
  return (
    <div className="grid min-w-0 grid-rows-[auto_1fr] overflow-hidden rounded-lg border border-line">
      <div className="flex items-center justify-between gap-2 border-line border-b py-1.5 pr-1.5 pl-3">
        <span className="truncate font-mono text-code text-muted">{file}</span>
        <Button variant="outline" size="sm" onClick={copy}>
          <Copy aria-hidden />
          Copy {name}
        </Button>
      </div>
      <Suspense fallback={<Skeleton className="h-96" />}>
        <LazyCodeEditor
          aria-label={file}
          readOnly
          language={languages[file.slice(file.lastIndexOf('.') + 1)]}
          value={text}
          className="h-96 bg-surface pl-1.5"
        />
      </Suspense>
    </div>
  );
}
