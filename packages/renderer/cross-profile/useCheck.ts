import { hashKey } from '@tanstack/react-query';
import { useState } from 'react';
import { useRead } from '../requests/index.ts';

interface Check<Input, Reply> {
  /** What its cached answers are called. */
  key: string;
  /** Absent while something is missing. */
  input: Input | undefined;
  request: (input: Input) => Promise<Reply>;
  reason?: string;
}

interface Asked<Input> {
  /** The very input that is checked, and its text. */
  input: Input;
  text: string;
  id: string;
  isCanceled: boolean;
}

/**
 * Has the main process look at what is filled in when it is asked to. What it answers holds for that input alone: any change
 * drops it, also while it is awaited.
 */
export function useCheck<Input, Reply>({ key, input, request, reason }: Check<Input, Reply>) {
  const text = hashKey([input]);
  const [asked, setAsked] = useState<Asked<Input>>();
  if (asked && asked.text !== text) setAsked(undefined);

  const isCanceled = asked?.isCanceled === true;
  const reading = useRead({
    key: [key, asked?.id],
    request: () => request(asked!.input),
    ...(reason && { reason }),
    select: (answer) => ({ input: asked!.input, answer }),
    enabled: asked !== undefined && !isCanceled,
    isGlobal: true,
    retries: 0,
    staleTime: Number.POSITIVE_INFINITY,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
  const current = isCanceled ? undefined : asked;
  return {
    /** What was looked at, with the answer. */
    checked: current && reading.isSuccess ? reading.data : undefined,
    error: current && reading.error,
    isChecking: current !== undefined && reading.isFetching,
    isCanceled,
    run: () => input && setAsked({ input, text, id: crypto.randomUUID(), isCanceled: false }),
    cancel: () => setAsked((asked) => asked && { ...asked, isCanceled: true }),
  };
}
