import { recommendedAccessLevel } from './actions.ts';

/** Whether a function may start itself again and again with what it writes. */
export interface RecursionRisk {
  risk: 'none' | 'possible' | 'high';
  reasons: readonly string[];
  suggestions: readonly string[];
}

interface RecursionInput {
  /** The S3 events that start the function. */
  events: readonly string[];
  code: string;
  extraActions?: readonly string[] | undefined;
  /** What the keys of objects that start the function begin and end with. */
  prefix?: string | undefined;
  suffix?: string | undefined;
  /** Where the function writes, if the user has said so. */
  outputPrefix?: string | undefined;
}

export function detectRecursiveTrigger({
  events,
  code,
  extraActions,
  prefix,
  suffix,
  outputPrefix,
}: RecursionInput): RecursionRisk {
  const hearsWrites = events.some((event) => /^s3:Object(Created|Tagging)/.test(event));
  if (!hearsWrites || recommendedAccessLevel(code, extraActions) === 'read') return noRisk;
  if (prefix) {
    const outputs = outputPrefix ? [outputPrefix] : extractWritePrefixes(code);
    const overlapping = outputs.find((output) => output.startsWith(prefix));
    if (overlapping === undefined) return noRisk;
    return {
      risk: 'high',
      reasons: [`The handler writes under "${overlapping}", which is inside the trigger prefix "${prefix}".`],
      suggestions: [`Write output outside "${prefix}" or narrow the trigger prefix.`],
    };
  }
  if (outputPrefix) {
    const again = suffix ? `; outputs ending in "${suffix}" invoke the function again` : '';
    return {
      risk: 'high',
      reasons: [
        `The trigger has no prefix filter and the handler writes under "${outputPrefix}" in the same bucket${again}.`,
      ],
      suggestions: [
        `Add a prefix filter for incoming objects (for example "uploads/") that excludes "${outputPrefix}".`,
      ],
    };
  }
  return {
    risk: 'possible',
    reasons: [
      'The handler writes objects and the trigger has no prefix filter, so its own output can invoke it again.',
    ],
    suggestions: [
      'Add a prefix filter for incoming objects and write results to a different prefix or bucket.',
    ],
  };
}

const noRisk: RecursionRisk = { risk: 'none', reasons: [], suggestions: [] };

/** The first folders of all texts in a program that look like keys, each with its "/". */
export function extractWritePrefixes(code: string): string[] {
  const keys = code.matchAll(/["'`]([\w.-]+\/)[^"'`\r\n]*["'`]/g);
  return [...new Set(Array.from(keys, ([, folder]) => folder!))];
}
