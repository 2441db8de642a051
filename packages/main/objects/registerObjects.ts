/*
 * Connects the window's requests about objects with the functions that carry them out, and adds
 * what those share: a check that somebody is signed in, the move of the session to a bucket that
 * is shown, progress messages, and a check for mirrors before a rename. A request passes through
 * the logging wrapper to its handler, which either refuses it or hands it on with the clients or
 * the options. Copies and renames also report back while they run, through events to the window's
 * page and through the register of jobs.
 */
import {
  browsingRequests,
  type CopyProgress,
  type CopyRequest,
  type CopyResult,
  copyEvents,
} from '@corvane/bridge/objects/browsing.ts';
import type { Page, RequestRegistry } from '@corvane/shell';
import { LatestRequest, type S3ClientManager, type Session, type SignedIn } from '../connections/index.ts';
import { answerCoded, refuse } from '../requests/answer.ts';
import { type Handlers, push, registerHandlers } from '../requests/bridge.ts';
import { logged } from '../requests/loggedHandlers.ts';
import { copyS3Object } from '../s3/copying/copyObject.ts';
import { isComplete } from '../s3/copying/copyTask.ts';
import { renameObject } from '../s3/copying/renameObject.ts';
import { listObjectsForBucket } from '../s3/listing/listObjects.ts';
import { readAhead } from '../s3/listing/readAhead.ts';
import { searchInBucket } from '../s3/listing/searchInBucket.ts';
import { placeOf } from '../s3/places/jobPlaces.ts';
import { describeLoss, findMirror, type KnowsMirrors, type Place } from '../s3/places/mirrors.ts';
import type { HearsOfMoves, MovedObject } from '../s3/places/movedObject.ts';
import type { KnowsJobs } from '../s3/places/refuseMeeting.ts';
import { countFiles } from './deletion/countFiles.ts';
import { deleteFolder } from './deletion/deleteFolder.ts';
import { deleteObjects } from './deletion/deleteObjects.ts';
import { findUnfinishedWork } from './deletion/findUnfinishedWork.ts';
import { createFolder } from './folders/createFolder.ts';
import { previewObject } from './preview/previewObject.ts';
import { generatePresignedUrl, type SharingOptions } from './sharing/presignObject.ts';
import { registerObjectText } from './text/registerObjectText.ts';

/**
 * One object serves all handlers: it extends the sharing options and has the session, clients and
 * work beside them, so it can be handed on whole to presigning, deletion and the text requests.
 */
interface ObjectsOptions extends SharingOptions {
  identity: SharingOptions['identity'] & SignedIn['identity'];
  session: Readonly<Pick<Session, 's3'>>;
  clients: Pick<S3ClientManager, 'findRegionOf' | 'followBucket' | 'getClient' | 'regionOf'>;
  work: KnowsMirrors & KnowsJobs & HearsOfMoves;
  /** The window that hears how far a copy is. */
  getMainWindow(): { page: Pick<Page, 'send'> } | null;
}

/** Answers the window's requests to list, find, show, edit, share, copy, rename and delete objects, and to make folders. */
export function registerObjects(requests: RequestRegistry, options: ObjectsOptions): void {
  const { session, clients, work, identity, getMainWindow } = options;
  const onProgress = (progress: CopyProgress) =>
    push(getMainWindow()?.page, copyEvents.onCopyProgress, progress);
  // Gives nothing while there is a client, so that handlers can write signedOut() ?? work. The
  // session is read at each call, because signing in and out happens after registration.
  const signedOut = () =>
    session.s3 ? undefined : refuse('S3 client not initialised. Please login first.', 'NotLoggedIn');

  /** For what shows a bucket: the session moves there. */
  const following =
    <Input extends { bucketName: string; keepsRegion?: boolean | undefined }, Reply>(
      show: (input: Input) => Promise<Reply>,
    ) =>
    async (input: Input) => {
      // The session moves only once the reply is there. A reply that reports a failure still moves
      // it, but a show that throws does not.
      const reply = await show(input);
      if (!input.keepsRegion) clients.followBucket(String(input.bucketName).trim());
      return reply;
    };

  // Answers the caller and also tells the page, so that both get the same result. An incomplete
  // request is refused before that and sends no event.
  const copyObject = async (request: CopyRequest): Promise<CopyResult> => {
    if (!isComplete(request)) return refuse('bucketName, sourceKey, and destinationKey are required.');
    const copied = await copyS3Object(session.s3, request, { onProgress });
    const result: CopyResult = copied.success
      ? {
          success: true,
          checksumCRC32: copied.checksumCRC32,
          ...(copied.lacks && { warning: `The object was copied without ${copied.lacks}.` }),
        }
      : copied;
    const { bucketName, sourceKey, destinationKey } = request;
    // Sent for failed copies, too: the spread result tells them apart by its success field.
    push(getMainWindow()?.page, copyEvents.onCopyComplete, {
      bucketName,
      sourceKey,
      destinationKey,
      ...result,
    });
    return result;
  };

  /** Nothing unless a mirror would delete the object under its new name. */
  const refuseLoss = ({ bucketName, sourceKey, destinationKey }: CopyRequest) => {
    // The order of the keys decides which place is "from" and which is "to". String() keeps a key
    // or bucket name that is no text from throwing here.
    const [from, to] = [sourceKey, destinationKey].map((key) =>
      placeOf(options, String(bucketName).trim(), String(key)),
    ) as [Place, Place];
    const mirror = findMirror(work.listMirrors(), { from, to, isMove: true });
    return mirror && refuse(describeLoss(mirror, true), 'MirrorDestination');
  };

  const latestSearch = new LatestRequest('SearchEnded', 'The search was ended.');
  const handlers: Handlers<typeof browsingRequests> = {
    listObjectsForBucket: following(readAhead((input) => listObjectsForBucket(clients, input))),
    searchInBucket: following((input) => {
      latestSearch.begin();
      return searchInBucket(clients, input);
    }),
    endSearchInBucket() {
      latestSearch.end();
      return { success: true };
    },
    // Hands over a function instead of a client, so that the client is fetched only when the
    // preview asks for it.
    previewObject: (input) => previewObject(() => clients.getClient(), input),
    generatePresignedUrl: async (input) =>
      signedOut() ?? (await generatePresignedUrl(clients, input, options)),
    createFolder: async (input) => signedOut() ?? (await createFolder(clients, input)),
    copyObject,
    async renameObject(input) {
      // Read before the rename starts, so that a move is reported for the endpoint it began on,
      // even if the owner changes meanwhile. Without an owner or an endpoint of its own it counts
      // as "aws".
      const endpoint = identity.currentOwner()?.endpoint ?? 'aws';
      const onMoved = (move: Pick<MovedObject, 'from' | 'to'>) => work.tellMoved({ endpoint, ...move });
      // The mirrors come first: once the object has its new name, a refusal would be too late. The
      // rename starts only if refuseLoss gives nothing.
      return refuseLoss(input) ?? (await renameObject(clients, input, { onProgress, onMoved }));
    },
    deleteObjects: (input) => deleteObjects(options, input),
    countFiles: async (input) => signedOut() ?? (await countFiles(options, input)),
    // Has no check for signing in, unlike its neighbours; what goes wrong is turned into an answer
    // by answerCoded, with this text at hand.
    findUnfinishedWork: (input) =>
      answerCoded('The moves could not be read.', () => findUnfinishedWork(options, input)),
    deleteFolder: async (input) => signedOut() ?? (await deleteFolder(options, input)),
  };
  registerHandlers(requests, browsingRequests)(logged(handlers));
  registerObjectText(requests, options);
}
