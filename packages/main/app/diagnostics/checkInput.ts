/*
 * Brings values of unknown shape into the forms that the diagnostics work with. Flags are treated
 * leniently, as a bad one is dropped and the others stay, whereas a report without a known kind or
 * a message throws. Both results are built anew, so fields that nobody asked for do not get
 * through.
 */
import {
  type DiagnosticsFlags,
  type RendererErrorReport,
  reportKinds,
  reportLimits,
} from '@corvane/bridge/app/diagnostics.ts';
import { safeTruncate } from '@corvane/bridge/app/redaction/index.ts';
import { fieldsOf, isRecord } from '../../requests/isRecord.ts';

const MAX_FLAGS = 24;
const FLAG_KEY_RE = /^[\w.-]{1,40}$/;
const LONGEST_FLAG = 80;

/** Takes the first flags that are well-formed, their texts shortened. */
export function validateFlags(value: unknown): DiagnosticsFlags {
  const flags: [string, boolean | number | string][] = [];
  for (const [name, flag] of Object.entries(fieldsOf(value))) {
    // Only accepted flags count: if 10 of 30 are malformed, the other 20 are all kept.
    if (flags.length === MAX_FLAGS) break;
    if (!FLAG_KEY_RE.test(name)) continue;
    // What is neither a text, a boolean nor a finite number is left out, so NaN, null and nested
    // records disappear here.
    if (typeof flag === 'string') flags.push([name, safeTruncate(flag, LONGEST_FLAG)]);
    else if (typeof flag === 'boolean' || Number.isFinite(flag)) flags.push([name, flag as boolean | number]);
  }
  return Object.fromEntries(flags);
}

/** The report with its texts shortened; fails when it is none. */
export function validateRendererErrorReport(value: unknown): RendererErrorReport {
  if (!isRecord(value)) throw new Error('Invalid error report');
  const { message, stack, componentStack } = value;
  const kind = reportKinds.find((each) => each === value.kind);
  if (!kind) throw new Error('Invalid error report kind');
  if (typeof message !== 'string' || !message) throw new Error('Error report needs a message');
  // An empty stack is left out of the report, not kept as an empty text.
  const isGiven = (text: unknown): text is string => typeof text === 'string' && text !== '';
  return {
    kind,
    message: safeTruncate(message, reportLimits.message),
    ...(isGiven(stack) && { stack: safeTruncate(stack, reportLimits.stack) }),
    ...(isGiven(componentStack) && { componentStack: safeTruncate(componentStack, reportLimits.stack) }),
  };
}
