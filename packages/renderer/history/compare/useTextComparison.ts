/*
 * Holds the state of one comparison and the function that starts it. Both versions are read at the
 * same time, their texts go to a worker, and the result becomes `ready`. A failure on the way is
 * sorted by its code into `fallback`, where metadata must do, or `error`, which can be retried.
 */
import type { VersionAddress } from '@corvane/bridge/bucket-settings/versions.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { useChange } from '../../requests/index.ts';
import type { MetadataOnly } from './chooseVersionCompareMode.ts';
import { compareInBackground } from './compareInBackground.ts';
import type { TextComparison } from './compareTexts.ts';

type CompareState =
  | { status: 'idle' | 'loading' }
  | { status: 'fallback'; notice: MetadataOnly }
  | { status: 'error'; message: string }
  | { status: 'ready'; comparison: TextComparison };

const otherwise = "Couldn't read the versions.";

/** Reads two versions of an object and compares them as texts, whenever it is asked to. */
export function useTextComparison(older: VersionAddress, newer: VersionAddress) {
  const [state, setState] = useState<CompareState>({ status: 'idle' });
  const read = useChange({
    request: (version: VersionAddress) => api.versionDiffGetVersionText(version),
    reason: otherwise,
  });

  const compare = async () => {
    // Replaces the former result or error at once, so a retry does not leave it on screen.
    setState({ status: 'loading' });
    try {
      // Of two failures, the older version's counts.
      const [left, right] = (await Promise.allSettled([read(older), read(newer)])).map(settledValue);
      // Reached when both reads succeeded. A failure in the worker ends in the same `catch` as a
      // failed read.
      const comparison = await compareInBackground({
        older: left!.text,
        newer: right!.text,
        fromLabel: labelOf('a', older),
        toLabel: labelOf('b', newer),
      });
      setState({ status: 'ready', comparison });
    } catch (error) {
      setState(stateAfter(error));
    }
  };
  return { state, compare };
}

function settledValue<Value>(result: PromiseSettledResult<Value>): Value {
  // Rethrown while mapping in order, older first, so the older version's reason is the one that is
  // caught.
  if (result.status === 'rejected') throw result.reason;
  return result.value;
}

/** A line break in a key must not look like a line of the diff. */
const labelOf = (side: string, { key, versionId }: VersionAddress) =>
  `${side}/${visibleName(key)} (${visibleName(versionId)})`;

function stateAfter(error: unknown): CompareState {
  const reason = messageOf(error, otherwise);
  // Other errors, such as one from the worker, carry no code here and end as `error`.
  const code = error instanceof RequestFailure ? error.code : undefined;
  // `restoreRequired` keeps the request preview on screen, so the user can try again after
  // restoring.
  if (code === 'InvalidObjectState')
    return { status: 'fallback', notice: { mode: 'metadata', reason, restoreRequired: true } };
  if (code === 'Binary' || code === 'TooLarge')
    return { status: 'fallback', notice: { mode: 'metadata', reason } };
  return { status: 'error', message: reason };
}
