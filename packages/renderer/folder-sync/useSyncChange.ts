import { useState } from 'react';
import { messageOf } from '../answers/messageOf.ts';
import { useChange, useSingleFlight } from '../requests/index.ts';
import { refusable } from './refusable.ts';
import { profilesKey } from './useFolderSync.ts';

type Send = () => Promise<object>;

/** Does what the user asks of a profile, one thing at a time, and keeps why the last could not be done. */
export function useSyncChange() {
  const [problem, setProblem] = useState<{ title: string; message: string }>();
  const change = useChange({
    request: (send: Send) => refusable(send()),
    reason: 'Unknown error',
    touches: () => [profilesKey],
  });
  const { run, isPending } = useSingleFlight(async (send: Send, failureTitle: string) => {
    setProblem(undefined);
    try {
      await change(send);
    } catch (error) {
      setProblem({ title: failureTitle, message: messageOf(error, 'Unknown error') });
    }
  });
  return { run, isPending, problem };
}
