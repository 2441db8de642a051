/*
 * Sets up the shared code editor for a Lambda handler. The runtime decides on the language, the
 * indentation and the list of completions, and also goes along with each syntax check; whether
 * there is an onChange decides if completions and checks are there at all.
 */
import { autocompletion, completeFromList } from '@codemirror/autocomplete';
import { typescriptLanguage } from '@codemirror/lang-javascript';
import { pythonLanguage } from '@codemirror/lang-python';
import { indentUnit } from '@codemirror/language';
import { isPythonRuntime } from '@corvane/bridge/lambda/runtimes.ts';
import { Suspense, useMemo } from 'react';
import { LazyCodeEditor, Skeleton } from '../../ui/index.ts';
import { completionsInDialogs } from './completionsInDialogs.ts';
import { nodeHandlerCompletions, pythonHandlerCompletions } from './handlerCompletions.ts';
import { syntaxMarks } from './syntaxMarks.ts';

interface Props {
  value: string;
  /** Without it, the handler can only be read. */
  onChange?: (code: string) => void;
  runtime: string;
}

/** Shows or edits a handler. It completes what handlers often need, and underlines what is wrong. */
export function LambdaCodeEditor({ value, onChange, runtime }: Props) {
  const isPython = isPythonRuntime(runtime);
  // A handler that is only shown gets no marks either, so its text is not sent to be checked.
  const isReadOnly = !onChange;
  // The text is not among the dependencies: typing keeps the same extensions, and the editor is
  // not set up anew with each key.
  const abilities = useMemo(() => {
    // Whatever is not Python is taken for TypeScript, which covers plain JavaScript as well.
    const language = isPython ? pythonLanguage : typescriptLanguage;
    const completions = isPython ? pythonHandlerCompletions : nodeHandlerCompletions;
    return [
      indentUnit.of(isPython ? '    ' : '  '),
      language.data.of({ autocomplete: completeFromList([...completions]) }),
      ...(isReadOnly ? [] : [autocompletion(), completionsInDialogs, syntaxMarks(runtime)]),
    ];
  }, [isPython, isReadOnly, runtime]);
  return (
    <Suspense fallback={<Skeleton className="h-95" />}>
      <LazyCodeEditor
        aria-label="Handler code"
        isForCode
        className="h-95 overflow-hidden rounded-md border border-line-strong"
        language={isPython ? pythonLanguage : typescriptLanguage}
        abilities={abilities}
        readOnly={isReadOnly}
        value={value}
        {...(onChange && { onChange })}
      />
    </Suspense>
  );
}
