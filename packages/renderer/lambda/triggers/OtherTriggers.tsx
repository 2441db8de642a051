import { dataOf, useRead } from '../../requests/index.ts';
import { functionPlaceOf } from '../functionPlace.ts';
import { arnResourceName } from './arnNames.ts';
import { functionKey } from './useFunctionDetails.ts';

/** What starts a function besides its buckets. */
export function OtherTriggers({ functionArn }: { functionArn: string }) {
  const reading = useRead({
    key: [...functionKey(functionArn), 'triggers'],
    request: () =>
      api.lambdaBuilderGetFunctionTriggers({ functionArn, region: functionPlaceOf(functionArn).region }),
    staleTime: 0,
  });
  const { eventBridgeRules: rules = [], eventSourceMappings: mappings = [] } = dataOf(reading) ?? {};
  if (rules.length + mappings.length === 0) return null;
  return (
    <section aria-label="Other triggers" className="grid gap-2 rounded-md border border-line px-4 py-3">
      <h4 className="font-medium">Other triggers</h4>
      <ul className="wrap-anywhere grid select-text gap-1 text-muted">
        {rules.map(({ name, arn, state }) => (
          <li key={arn}>
            EventBridge rule <code>{name}</code> ({state})
          </li>
        ))}
        {mappings.map(({ uuid, eventSourceArn = '', batchSize, state }) => (
          <li key={uuid}>
            Queue <code>{arnResourceName(eventSourceArn)}</code> · batch {batchSize} · {state}
          </li>
        ))}
      </ul>
    </section>
  );
}
