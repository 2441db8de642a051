/*
 * Reads the origin access controls and offers creating and deleting them through one shared
 * runner. Each change clears the old outcome, calls the API, reads the list again and then reports
 * a success or a failure.
 */
import type { OriginAccessControl } from '@corvane/bridge/delivery/distributions.ts';
import { useState } from 'react';
import { messageOf } from '../../../answers/messageOf.ts';
import { useChange, useRead, useSingleFlight } from '../../../requests/index.ts';

export interface NewControl {
  name: string;
  description: string;
}

/** The account's origin access controls, and what became of the last change to them. One change runs at a time. */
export function useOriginAccessControls() {
  const reading = useRead({
    key: ['cloudFront', 'originAccessControls'],
    request: () => api.listOriginAccessControls(),
    reason: 'Could not load Origin Access Controls',
    isGlobal: true,
    staleTime: 0,
  });
  const createControl = useChange({
    request: (control: NewControl) => api.createOriginAccessControl(control),
    reason: 'Could not create OAC. Refresh before retrying.',
  });
  const deleteControl = useChange({
    request: (id: string) => api.deleteOriginAccessControl({ id }),
    reason: 'Could not delete OAC. Refresh before retrying.',
  });
  // Holds a success or a failure, not both; undefined before the first change and while one runs.
  const [outcome, setOutcome] = useState<{ success?: string; failure?: string }>();

  const { run, isPending } = useSingleFlight(async (change: () => Promise<string>, onDone: () => void) => {
    setOutcome(undefined);
    try {
      const success = await change();
      // The list is right before the next change begins.
      await reading.refetch();
      setOutcome({ success });
      // Reached just when nothing above threw, so a failure leaves the caller's form or
      // confirmation as it was.
      onDone();
    } catch (error) {
      const failure = messageOf(error, 'CloudFront request failed. Refresh the list before retrying.');
      setOutcome({ failure });
    }
  });

  return {
    reading,
    isBusy: isPending,
    outcome,
    forgetOutcome: () => setOutcome(undefined),
    // The message needs the ID from the answer, so it is built inside the change: "web" and "E1"
    // give "Created OAC web (E1)."
    create: (control: NewControl, onDone: () => void) =>
      run(async () => {
        const { id } = await createControl(control);
        return `Created OAC ${control.name} (${id}). It is not attached to a distribution.`;
      }, onDone),
    remove: ({ Id, Name }: OriginAccessControl, onDone: () => void) =>
      run(async () => {
        await deleteControl(Id);
        return `Deleted OAC ${Name || Id} (${Id}).`;
      }, onDone),
  };
}
