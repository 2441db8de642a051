/*
 * Draws one finished run as a prompt line with its time, and a block of text coloured by how it
 * ended. Output and error are joined for reading, while the copy button takes the output alone,
 * untrimmed. `memo` spares older runs from being drawn again as long as their record stays the
 * same object.
 */
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { memo } from 'react';
import { CopyButton, mergeClassNames } from '../../ui/index.ts';
import { LongText } from '../runs/LongText.tsx';
import type { CliRunRecord } from './cliRunsStore.ts';

/** A command that was run, and below it what it has printed, and why it has failed. */
export const RunView = memo(({ run }: { run: CliRunRecord }) => {
  const { input: command, output, error, timestamp, success } = run;
  // The timestamp must make a valid date, since `toISOString` throws on an invalid one.
  const time = new Date(timestamp);
  // Only the end of the output is trimmed, so the indentation of its first line stays. A failed
  // run with the output 'a\n' and the error ' denied ' gives 'a\n\ndenied'; without output it
  // gives 'denied', as empty parts are dropped before the join.
  const text = [output.trimEnd(), success ? '' : error?.trim()].filter(Boolean).join('\n\n');
  return (
    <article className="group relative grid min-w-0 gap-1">
      <div className="flex items-baseline gap-2">
        <span aria-hidden className="text-success">
          ➜
        </span>
        <span aria-hidden className="text-muted">
          ~
        </span>
        <p className="wrap-anywhere min-w-0 flex-1 select-text whitespace-pre-wrap">{visibleText(command)}</p>
        <time dateTime={time.toISOString()} className="text-muted">
          {time.toLocaleTimeString()}
        </time>
      </div>
      {text && (
        <div
          className={mergeClassNames(
            'border-l-2 pl-3',
            success ? 'border-success' : 'border-danger text-danger',
          )}
        >
          <LongText text={text} />
        </div>
      )}
      {output && (
        <div className="absolute right-0 bottom-0 opacity-0 focus-within:opacity-100 group-hover:opacity-100">
          <CopyButton
            label="Copy"
            text={output}
            message="Output copied to clipboard."
            failure="Could not copy output to clipboard."
          />
        </div>
      )}
    </article>
  );
});
