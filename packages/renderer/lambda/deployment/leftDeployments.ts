import { createStore, useStore } from 'zustand';
import { useConnectionKey } from '../../connections/index.ts';
import type { DeploymentState } from '../form/deploymentState.ts';

interface BucketDeployment extends DeploymentState {
  functionName: string;
}

/** Those that run, and those that have failed since their builder was closed: each bucket has one at a time. */
const deployments = createStore<ReadonlyMap<string, BucketDeployment>>()(() => new Map());

/** The deployment to a bucket, which goes on whatever the window shows meanwhile, and what notes or forgets it. */
export function useBucketDeployment(bucketName: string) {
  const { connection } = useConnectionKey();
  const place = `${bucketName} ${connection}`;
  const known = useStore(deployments, (all) => all.get(place));
  const note = (deployment?: BucketDeployment) => {
    const others = new Map(deployments.getState());
    others.delete(place);
    deployments.setState(deployment ? others.set(place, deployment) : others, true);
  };
  return { known, note };
}
