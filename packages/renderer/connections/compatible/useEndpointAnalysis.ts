import type { EndpointAnalysis } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { useEffect, useState } from 'react';

/** Typing goes on for this long before the endpoint is judged. */
const pause = 150;

interface EndpointFields {
  endpoint: string;
  region: string;
  pathStyle: boolean;
  /** The preset that was chosen, if any. */
  provider: string | undefined;
}

/** Asks the main process about an endpoint, which is not reached for that. */
export function analyzeEndpoint({
  endpoint,
  region,
  pathStyle,
  provider,
}: EndpointFields): Promise<EndpointAnalysis> {
  return api.compatibleEndpointAnalyze({
    endpointUrl: endpoint,
    region,
    forcePathStyle: pathStyle,
    ...(provider && { provider }),
  });
}

/** What is known of the endpoint as it stands in the form; undefined while a field is empty. */
export function useEndpointAnalysis(fields: EndpointFields): EndpointAnalysis | undefined {
  const [analysis, setAnalysis] = useState<EndpointAnalysis>();
  const { endpoint, region, pathStyle, provider } = fields;
  useEffect(() => {
    if (!endpoint || !region) return setAnalysis(undefined);
    let isOver = false;
    const timer = setTimeout(async () => {
      const reply = await analyzeEndpoint({ endpoint, region, pathStyle, provider });
      // A slow answer says nothing of what was typed since.
      if (!isOver) setAnalysis(reply);
    }, pause);
    return () => {
      isOver = true;
      clearTimeout(timer);
    };
  }, [endpoint, region, pathStyle, provider]);
  return analysis;
}
