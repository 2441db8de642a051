import type { RecordedOwner } from '@corvane/bridge/connections/owner.ts';
import type {
  DownloadEntry,
  DownloadPlan,
  ExecuteDownloadReply,
  PlanDownloadRequest,
} from '@corvane/bridge/transfers/multiDownload.ts';
import type { S3ClientManager, SignIn } from '../../connections/index.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { placeOf } from '../../s3/places/jobPlaces.ts';
import { type KnowsJobs, refuseMeeting } from '../../s3/places/refuseMeeting.ts';
import { setOutputPaths } from './archivePaths.ts';
import { sizeOf } from './multiDownloadJobs.ts';
import { resolveSelection } from './resolveSelection.ts';

export interface PlanServices {
  clients: Pick<S3ClientManager, 'getClient' | 'getEndpointConfig'>;
  identity: Pick<SignIn['identity'], 'currentOwner'>;
  work: KnowsJobs;
}

/** What the user has selected, with all that is in it. */
export interface PlannedDownload {
  id: string;
  bucketName: string;
  owner: RecordedOwner;
  entries: DownloadEntry[];
  /** The keys of the objects that cannot be downloaded before they are restored. */
  archived: ReadonlySet<string>;
  createdAt: number;
  /** Set while the plan is being made a job. */
  starting?: Promise<ExecuteDownloadReply> | undefined;
}

/** How long a plan can be used, in milliseconds: by then the bucket may look different. */
const lifetime = 15 * 60_000;

/** Keeps the newest plan, as the window shows only one and it can be large. */
export class DownloadPlans {
  readonly #services: PlanServices;
  #planning = new AbortController();
  #newest: PlannedDownload | undefined;
  #expiry: NodeJS.Timeout | undefined;

  constructor(services: PlanServices) {
    this.#services = services;
  }

  /** Finds out what a selection holds. A later call ends it. */
  async plan({ bucketName, selections }: PlanDownloadRequest): Promise<DownloadPlan> {
    const isSelected = Array.isArray(selections) && selections.length > 0;
    if (!bucketName || !isSelected) throw new Error('Select at least one file or folder');
    const { clients, identity } = this.#services;
    this.forget();
    const { signal } = this.#planning;
    const owner = identity.currentOwner() ?? {};
    const named = selections.filter((item) => isRecord(item) && typeof item.key === 'string' && item.key);
    const folders = named.filter(({ isFolder }) => isFolder);
    await refuseMeeting(this.#services.work, {
      takes: folders.map(({ key }) => placeOf(this.#services, bucketName, key)),
    });
    signal.throwIfAborted();
    const { entries, archived } = await resolveSelection(
      clients.getClient(),
      { bucketName, selections: named },
      // Only AWS tells what is restored, and there directory buckets refuse the question.
      { signal, tellsRestored: !clients.getEndpointConfig() && !bucketName.endsWith('--x-s3') },
    );
    if (entries.length === 0) throw new Error('The selection contains no downloadable objects');
    if (archived.size === entries.length) {
      throw new Error(
        "All selected objects are archived, and can't be downloaded until they are restored. Restore them first.",
      );
    }
    await setOutputPaths(entries);
    signal.throwIfAborted();
    const createdAt = Date.now();
    const id = `download_${createdAt.toString(36)}_${Math.random().toString(36).slice(2, 10)}`;
    this.#newest = { id, bucketName, owner, entries, archived, createdAt };
    this.#expiry = setTimeout(() => this.forget(), lifetime).unref();
    return { id, ...sizeOf(entries), sample: entries.slice(0, 20) };
  }

  /** The plan of that name, while it can be used. */
  find(id: string): PlannedDownload | undefined {
    const plan = this.#newest;
    return plan?.id === id && Date.now() - plan.createdAt <= lifetime ? plan : undefined;
  }

  /** Lets go of a plan that is used up. */
  drop(plan: PlannedDownload): void {
    if (this.#newest === plan) this.forget();
  }

  /** Lets go of the newest plan, and ends the planning under way. */
  forget(): void {
    this.#planning.abort(new Error('Another selection has taken the place of this one.'));
    this.#planning = new AbortController();
    this.#newest = undefined;
    clearTimeout(this.#expiry);
  }
}
