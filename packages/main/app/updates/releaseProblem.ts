import { isDiskFull } from '../../errors/diskErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { Release } from './signedRelease.ts';

/** What keeps a release from being installed, however often that is tried. The message is for the user. */
export class ReleaseProblem extends Error {
  override readonly name = 'ReleaseProblem';
}

/** What a step comes to that writes a release to this computer; its failure is a problem of the release. */
export async function saved<Result>({ version }: Release, step: Promise<Result>): Promise<Result> {
  try {
    return await step;
  } catch (error) {
    const reason = isDiskFull(error)
      ? 'the disk of this computer is full. Free some space there, then start Corvane again.'
      : messageOf(error);
    throw new ReleaseProblem(`Version ${version} could not be saved: ${reason}`, { cause: error });
  }
}
