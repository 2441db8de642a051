/*
 * Runs the saving, testing and publishing of one function and keeps the last outcome. The `eTag`
 * links the steps: a save returns a new one, the test runs against it, and the caller hands the
 * tested one to `publish`. Saving and publishing carry a review, testing does not.
 */
import type { FunctionTest } from '@corvane/bridge/publish/edge.ts';
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';

interface Version {
  code: string;
  eTag: string;
}

/**
 * Told apart with `in`. The `eTag` stands beside the test so that the editor can see which version
 * was tested.
 */
type Outcome = { eTag: string; test: FunctionTest } | { failure: string };

/** Saves, tests and publishes a function, one after another. */
export function useFunctionChanges(name: string) {
  const { push } = useToast();
  const [outcome, setOutcome] = useState<Outcome>();
  const touches = () => [
    ['cloudFront', 'function', name],
    ['cloudFront', 'functions'],
  ];
  const review = (permission: string, detail: string) => () => ({
    operation: 'cloudfront-function-change' as const,
    region: 'global',
    resource: `cloudfront://${name}`,
    permissions: [permission],
    details: [detail],
  });
  const save = useChange({
    request: (version: Version) => api.zavuEdgeUpdateFunction({ name, ...version, confirm: true }),
    touches,
    name: 'Saving the function',
    review: review('cloudfront:UpdateFunction', 'Visitors go on with the version that was published.'),
  });
  const test = useChange({
    request: (asked: { eTag: string; path: string }) => api.zavuEdgeTestFunction({ name, ...asked }),
  });
  const publish = useChange({
    request: (eTag: string) => api.zavuEdgePublishFunction({ name, eTag, confirm: true }),
    touches,
    name: 'Publishing the function',
    review: review(
      'cloudfront:PublishFunction',
      'All distributions that use it run this version from then on.',
    ),
  });
  const { run, isPending } = useSingleFlight(async (work: () => Promise<void>) => {
    try {
      await work();
    } catch (error) {
      // A declined review is the user's own choice, so it leaves no failure behind.
      if (!(error instanceof ReviewDeclined))
        setOutcome({ failure: messageOf(error, 'CloudFront gave no reason') });
    }
  });
  return {
    outcome,
    isPending,
    /** `isChanged` says whether the code has to be saved first. */
    saveAndTest: (
      { code, eTag, path, isChanged }: Version & { path: string; isChanged: boolean },
      onSaved: () => void,
    ) =>
      run(async () => {
        setOutcome(undefined);
        // Saving changes the `eTag`, so the test has to use the one from the reply. Unchanged code
        // is not saved and keeps the one passed in.
        const saved = isChanged ? await save({ code, eTag }) : { eTag };
        // Comes before the test on purpose of order: the code is saved by now, so a test that
        // throws must not leave the draft behind with its outdated `eTag`.
        onSaved();
        setOutcome({ eTag: saved.eTag, test: await test({ eTag: saved.eTag, path }) });
      }),
    publish: (eTag: string, onDone: () => void) =>
      run(async () => {
        await publish(eTag);
        onDone();
        push({
          variant: 'success',
          title: `${name} is published`,
          message: 'Visitors meet it within seconds.',
        });
      }),
  };
}
