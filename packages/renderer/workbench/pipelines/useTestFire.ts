/*
 * Sends a test event to a function and keeps the latest outcome for the caller to show. A call to
 * `fire` passes the single flight, then the change with its review, then the request.
 */
import type { TestFire, TestFireResult } from '@corvane/bridge/lambda/pipelines.ts';
import { useState } from 'react';
import { ReviewDeclined, useChange, useSingleFlight } from '../../requests/index.ts';

type Asked = Omit<TestFire, 'confirm'>;

/** Calls a function, once the user has accepted what that costs. One that fails has answered, too. */
export function useTestFire() {
  const [outcome, setOutcome] = useState<TestFireResult | { problem: unknown }>();
  const call = useChange({
    async request(asked: Asked) {
      const reply = await api.zavuPipelinesTestFire({ ...asked, confirm: true });
      // A reply with a `payload` is wrapped as a success; any other goes on as it came.
      return 'payload' in reply ? { success: true as const, result: reply } : reply;
    },
    name: 'Test event',
    review: ({ region, functionName }) => ({
      operation: 'lambda-invoke',
      region,
      resource: functionName,
      usage: { lambdaInvocations: 1 },
      details: ['The function does with this event all that it does with a real one.'],
    }),
  });
  const { run: fire, isPending: isFiring } = useSingleFlight(async (asked: Asked) => {
    try {
      setOutcome((await call(asked)).result);
    } catch (problem) {
      // Declining keeps the earlier outcome on show; other errors become the outcome.
      if (!(problem instanceof ReviewDeclined)) setOutcome({ problem });
    }
  });
  return { outcome, fire, isFiring };
}
