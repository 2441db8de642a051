/*
 * Shows the filter language in a popover behind a help button: fields, operators and examples. The
 * fields and operators are plain text kept here, while the examples come from a list of their own.
 * Data flows one way: a click on an example hands its expression to `onChoose`, and the caller
 * decides what becomes of it. Nothing here parses or checks an expression.
 */
import { CircleHelp } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton, Popover, PopoverContent, PopoverTrigger } from '../../ui/index.ts';
import { filterExpressionExamples } from './filterExpressionExamples.ts';

/**
 * Pairs of a field's name and its meaning. The name is also the React key, so it must be unique.
 * These texts don't define the language, so a change to the fields the filter accepts has to be
 * repeated here.
 */
const fields = [
  ['name', 'display name'],
  ['key', 'full S3 key'],
  ['size', 'bytes (B/KB/MB/GB/TB)'],
  ['modified', 'date or age'],
  ['type', 'file | folder'],
  ['class', 'storage class'],
];
/**
 * Each string is shown as it stands and serves as the React key, so an explanation such as the one
 * after the colon belongs inside it.
 */
const operators = [': (contains/glob)', '=', '!=', '>', '<', '>=', '<='];

/** Explains the filter's language. An example that is chosen becomes the filter. */
export function FilterHelp({ onChoose }: { onChoose: (expression: string) => void }) {
  // The popover's open state is not held here, and choosing an example does nothing but call
  // `onChoose`. The page test expects the popover to be gone and the filter field to have focus
  // afterwards.
  return (
    <Popover>
      <PopoverTrigger asChild>
        <IconButton label="Filter syntax help" compact>
          <CircleHelp aria-hidden />
        </IconButton>
      </PopoverTrigger>
      <PopoverContent align="end" aria-label="Filter syntax" className="w-96 space-y-3">
        <div>
          <h2 className="font-semibold">Filter syntax</h2>
          <p className="text-muted text-xs">
            Filters the loaded page. Combine with <Code>AND</Code>, <Code>OR</Code>, <Code>NOT</Code> and
            parentheses.
          </p>
        </div>
        <Section title="Fields">
          <ul className="grid grid-cols-[3fr_2fr] gap-x-3 gap-y-0.5 text-xs">
            {fields.map(([field, meaning]) => (
              <li key={field}>
                <Code>{field}</Code>
                <span className="text-muted"> — {meaning}</span>
              </li>
            ))}
          </ul>
        </Section>
        <Section title="Operators">
          <p className="flex flex-wrap gap-x-3">
            {operators.map((operator) => (
              <Code key={operator}>{operator}</Code>
            ))}
          </p>
        </Section>
        <Section title="Examples">
          <ul className="-mx-2">
            {filterExpressionExamples.map(({ expression, description }) => (
              <li key={expression}>
                <button
                  type="button"
                  onClick={() => onChoose(expression)}
                  className="flex w-full items-baseline gap-3 rounded-md px-2 py-1 text-left hover:bg-hover"
                >
                  <Code>{expression}</Code>
                  <span className="ml-auto text-right text-muted text-xs">{description}</span>
                </button>
              </li>
            ))}
          </ul>
        </Section>
        <p className="text-muted text-xs">
          Bare text (e.g. <Code>report</Code>) matches the display name as a substring.
        </p>
      </PopoverContent>
    </Popover>
  );
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section>
      <h3 className="mb-0.5 font-medium text-muted text-xs">{title}</h3>
      {children}
    </section>
  );
}

/**
 * Keeps an expression on one line, since a break inside it could be read as part of the syntax.
 */
function Code({ children }: { children: ReactNode }) {
  return <code className="whitespace-nowrap font-mono text-ink text-xs">{children}</code>;
}
