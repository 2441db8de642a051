import type { LambdaProject } from '../project/lambdaProject.ts';

/** A project that waits on this device, with what the user has made of its handler. */
interface LambdaDraft {
  project: LambdaProject;
  /** Missing while it is as generated. */
  editedCode?: string;
  updatedAt: string;
}

const lambdaDraftsKey = 'mirelo.lambdaWorkbench.drafts.v1';
const LAMBDA_DRAFTS_LIMIT = 20;
/** In characters, of all drafts. Web storage holds five million, and the rest of the window needs some, too. */
const longestDrafts = 4_000_000;

/** The drafts, newest first. What cannot be read counts as none. */
export function readLambdaDrafts(storage: Pick<Storage, 'getItem'>): LambdaDraft[] {
  try {
    const stored: unknown = JSON.parse(storage.getItem(lambdaDraftsKey) || '[]');
    if (!Array.isArray(stored)) return [];
    return stored.filter(isDraft).sort((one, other) => (one.updatedAt < other.updatedAt ? 1 : -1));
  } catch {
    return [];
  }
}

/** Keeps a draft in place of the project's earlier one. Throws where the storage refuses it; then all stays as it was. */
export function saveLambdaDraft(
  storage: Pick<Storage, 'getItem' | 'setItem'>,
  draft: LambdaDraft,
): LambdaDraft[] {
  const others = readLambdaDrafts(storage).filter(({ project }) => project.id !== draft.project.id);
  const drafts = [draft, ...others].slice(0, LAMBDA_DRAFTS_LIMIT);
  const text = JSON.stringify(drafts);
  if (text.length > longestDrafts) throw new Error('The drafts have become too long to be kept.');
  storage.setItem(lambdaDraftsKey, text);
  return drafts;
}

/** What was last saved for a bucket. */
export function findLambdaDraftForBucket(
  storage: Pick<Storage, 'getItem'>,
  bucketName: string,
): LambdaDraft | undefined {
  return readLambdaDrafts(storage).find(({ project }) => project.trigger?.bucketName === bucketName);
}

function isDraft(value: unknown): value is LambdaDraft {
  const { project, updatedAt } = Object(value) as Partial<LambdaDraft>;
  const isDated = typeof updatedAt === 'string' && Date.parse(updatedAt) > 0;
  return project?.schemaVersion === 1 && typeof project.id === 'string' && isDated;
}
