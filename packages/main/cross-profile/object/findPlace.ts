import type { ObjectHead } from '../../s3/findObject.ts';
import { destinationKey, numberedKey } from '../destinationKey.ts';
import type { TransferItem } from '../transferItem.ts';
import { hasToken, transferToken } from '../transferMark.ts';
import type { TransferRun } from '../transferRun.ts';
import { lookAt } from './lookAt.ts';
import { refuseWrongPlace } from './refuseWrongPlace.ts';

/** So many names are tried. */
const mostNames = 100;

/** The key of a copy, with what stands there now. */
interface Place {
  destinationKey: string;
  found: ObjectHead | undefined;
}

/**
 * Where an object goes. If both are to be kept and somebody else's object has its name, it gets the next one that is free, or
 * that its copy of an earlier run has.
 */
export async function findPlace(
  run: TransferRun,
  { key, versions, prior = [] }: TransferItem,
): Promise<Place> {
  const look = async (destinationKey: string): Promise<Place> => {
    await refuseWrongPlace(run, key, destinationKey);
    return { destinationKey, found: await lookAt(run.destination, destinationKey) };
  };
  const first = await look(destinationKey(run.job, key));
  if (run.job.options.conflictPolicy !== 'keep-both') return first;

  const ownVersions = new Set([
    undefined,
    ...(versions ?? []).map(({ versionId }) => versionId),
    ...prior.map(({ v }) => v),
  ]);
  const tokens = [...ownVersions].map((versionId) => transferToken(run.job, key, versionId));
  const isForeign = ({ found }: Place) => found && !tokens.some((token) => hasToken(found, token));
  let place = first;
  for (let number = 2; isForeign(place); number++) {
    if (number > mostNames)
      throw new Error('Every name that the copy could have is taken at the destination.');
    place = await look(numberedKey(first.destinationKey, number));
  }
  // A copy that was changed since it was made is not made again beside it. Of a history, its end tells that.
  const isChanged = !versions && !place.found && prior.some(({ s }) => s === 'copied');
  return isChanged ? first : place;
}
