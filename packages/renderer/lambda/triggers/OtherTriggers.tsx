/*
 * Lists the EventBridge rules and event source mappings that start a function, along with warnings
 * about what could not be checked. A failed reading is turned into a warning too, so it appears in
 * the same notice, with a button that reads again.
 */
import { messageOf } from '../../answers/messageOf.ts';
import { dataOf, useRead } from '../../requests/index.ts';
import { InlineNotice, NoticeButton } from '../../ui/index.ts';
import { functionPlaceOf } from '../functionPlace.ts';
import { arnResourceName } from './arnNames.ts';
import { functionKey } from './useFunctionDetails.ts';

/** What starts a function besides its buckets, and what of that could not be checked. */
export function OtherTriggers({ functionArn }: { functionArn: string }) {
  const reading = useRead({
    key: [...functionKey(functionArn), 'triggers'],
    request: () =>
      api.lambdaBuilderGetFunctionTriggers({ functionArn, region: functionPlaceOf(functionArn).region }),
    staleTime: 0,
  });
  const found = dataOf(reading);
  // `found` can be undefined, for example before the first answer, so both lists fall back to
  // empty ones and can be counted and mapped below.
  const { eventBridgeRules: rules = [], eventSourceMappings: mappings = [] } = found ?? {};
  // An error of the whole reading takes the place of the warnings inside the answer. Without an
  // error, those warnings are used, or none if there is no answer yet.
  const warnings = reading.error ? [messageOf(reading.error, 'Unknown error')] : (found?.warnings ?? []);
  // Nothing is drawn while the lists are empty and there is no warning, which includes the first
  // loading. With no rules, no mappings and one warning the sum is 1, so the section appears: an
  // incomplete check must not look like a function without other triggers.
  if (rules.length + mappings.length + warnings.length === 0) return null;
  return (
    <section aria-label="Other triggers" className="grid gap-2 rounded-md border border-line px-4 py-3">
      <h4 className="font-medium">Other triggers</h4>
      <ul className="wrap-anywhere grid select-text gap-1 text-muted">
        {rules.map(({ name, state = 'state unknown' }) => (
          <li key={name}>
            EventBridge rule <code>{name}</code> ({state})
          </li>
        ))}
        {mappings.map(({ uuid, eventSourceArn = '', batchSize, state }) => (
          <li key={uuid}>
            Queue <code>{arnResourceName(eventSourceArn)}</code> · batch {batchSize} · {state}
          </li>
        ))}
      </ul>
      {warnings.length > 0 && (
        <InlineNotice variant="warning" title="Something else may start this function">
          {warnings.map((warning) => (
            <p key={warning}>{warning}</p>
          ))}
          <NoticeButton loading={reading.isFetching} onClick={() => void reading.refetch()}>
            Try again
          </NoticeButton>
        </InlineNotice>
      )}
    </section>
  );
}
