import type { EmptyingCounts } from '@corvane/bridge/objects/emptyBucket.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useEffect, useEffectEvent } from 'react';
import { useToast } from '../../ui/index.ts';
import { inspectorStore } from '../../window/index.ts';
import type { ObjectBrowserProps } from '../browser/ObjectBrowser.tsx';
import { BrowserLoadingState } from '../frame/BrowserLoadingState.tsx';

interface Props extends Pick<ObjectBrowserProps, 'bucketName' | 'requestedTool' | 'onToolOpened'> {
  emptying: EmptyingCounts;
}

/** Stands for the objects of a bucket that is being emptied. No tool can be used on them. */
export function EmptyingBucket({ bucketName, emptying, requestedTool, onToolOpened }: Props) {
  const { push } = useToast();
  const refuse = useEffectEvent(() => {
    push({
      title: `“${visibleName(bucketName)}” is being emptied`,
      message: 'You can work in it as soon as that is done.',
    });
    onToolOpened();
  });
  useEffect(() => {
    if (requestedTool) refuse();
  }, [requestedTool]);
  // The inspected object goes, too.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each bucket has its own
  useEffect(() => {
    inspectorStore.setState({ selectedObjectKey: undefined });
  }, [bucketName]);
  return <BrowserLoadingState bucketName={bucketName} emptying={emptying} />;
}
