import { isAccessDenied } from '../../errors/awsErrors.ts';
import { withAdvice } from '../../s3/copying/copyErrors.ts';
import { tagsToTaggingHeader } from '../../s3/taggingHeader.ts';
import type { TransferRun } from '../transferRun.ts';
import type { Carriage } from './carriage.ts';
import { copyAtOnce } from './copyDirectly.ts';
import { transferInParts } from './inParts.ts';
import { limitsOf } from './limits.ts';
import { relayAtOnce } from './relay.ts';
import { dropUploads } from './uploads.ts';

/** Writes a copy by the run's route. Answers whether the storage has taken along all that it knows of the object. */
export async function writeCopy(carriage: Carriage): Promise<boolean> {
  const { run, key } = carriage;
  const { route } = run;
  try {
    return await writeBy(route, carriage);
  } catch (error) {
    if (route === 'relay' || run.job.requestedStrategy !== 'auto' || !isAccessDenied(error))
      throw withAdvice(error);
  }
  await writeBy('relay', carriage).catch((error) => {
    throw withAdvice(error);
  });
  // Not before: it might have been the destination that refused the object.
  if (run.route === 'direct') {
    run.route = 'relay';
    run.warn(`Direct copy lost source access at ${key}; remaining objects will use secure relay.`);
  }
  return false;
}

async function writeBy(route: TransferRun['route'], carriage: Carriage): Promise<boolean> {
  const { run, source } = carriage;
  const isInParts = source.ContentLength! >= limitsOf(run, route).singleCopyLimit;
  // An earlier run may have come by the other route, or upon a larger object.
  if (!isInParts) await dropUploads(run.destination, carriage, carriage.note);
  if (route === 'direct' && !isInParts) {
    await copyAtOnce(carriage);
    return true;
  }
  const tagging = tagsToTaggingHeader(await carriage.tags());
  if (isInParts) await transferInParts(carriage, route, tagging);
  else await relayAtOnce(carriage, tagging);
  return false;
}
