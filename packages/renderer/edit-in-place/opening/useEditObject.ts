import { createStore, useStore } from 'zustand';
import { RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { ReviewDeclined, useChange } from '../../requests/index.ts';
import { lastPartOf } from '../../text/lastPartOf.ts';
import { shortenName, useToast } from '../../ui/index.ts';
import { openTransfersPanel } from '../../window/index.ts';
import { editInPlaceStore } from '../editInPlaceStore.ts';
import { readingTime } from '../readingTime.ts';
import { buildEditInPlaceReview, type EditedObject } from './buildEditInPlaceReview.ts';

/** The objects that are being opened, from the click until they stand open. They go on wherever the browser goes. */
const openingStore = createStore<{ opening: readonly EditedObject[] }>()(() => ({ opening: [] }));

const isAmong = (objects: readonly EditedObject[], bucket: string, key: string) =>
  objects.some((object) => object.bucket === bucket && object.key === key);

/** Whether an object is being opened for editing. */
export function useIsOpening(bucket: string, key: string): boolean {
  return useStore(openingStore, ({ opening }) => isAmong(opening, bucket, key));
}

/** What the user knows already when the opening ends that way: he has stopped it, or was told why it is paused. */
const knownEnds = ['STOPPED', 'PAUSED'];

/** Opens an object for editing, after the review. One that is open already is only shown again. */
export function useEditObject() {
  const { push } = useToast();
  const open = ({ bucket, key }: EditedObject) => api.editInPlaceStart({ bucket, key });
  const showAgain = useChange({ request: open });
  const download = useChange({
    async request(object: EditedObject) {
      push({
        title: `Opening ${nameOf(object)}…`,
        message: 'Downloading it to a private folder; progress is shown in the Transfers panel.',
        action: { label: 'Open Transfers', onClick: openTransfersPanel },
      });
      return await open(object);
    },
    name: 'Edit in local app',
    review: buildEditInPlaceReview,
  });

  const tellOpening = (object: EditedObject, message: string) => {
    push({ title: `Already opening ${nameOf(object)}`, message });
    openTransfersPanel();
  };

  return async (object: EditedObject): Promise<void> => {
    const { bucket, key } = object;
    const progressPlace = 'Its download progress is shown in the Transfers panel.';
    if (isAmong(openingStore.getState().opening, bucket, key)) return tellOpening(object, progressPlace);
    openingStore.setState(({ opening }) => ({ opening: [...opening, object] }));
    try {
      await (isOpen(object) ? showAgain : download)(object);
    } catch (error) {
      const { code = '' } = error instanceof RequestFailure ? error : {};
      const reason = messageOf(error, `Couldn't open ${nameOf(object)}.`);
      if (code === 'ALREADY_OPENING') return tellOpening(object, reason);
      if (error instanceof ReviewDeclined || knownEnds.includes(code)) return;
      push({
        variant: 'error',
        title: "Can't edit in place",
        message: reason,
        duration: readingTime(reason),
      });
    } finally {
      openingStore.setState(({ opening }) => ({ opening: opening.filter((other) => other !== object) }));
    }
  };
}

const nameOf = ({ key }: EditedObject) => shortenName(lastPartOf(key) || key);

/** Whether its local copy is there, and nothing has to be downloaded. */
function isOpen({ bucket, key }: EditedObject): boolean {
  return editInPlaceStore
    .getState()
    .sessions.some(
      (session) =>
        session.bucket === bucket &&
        session.key === key &&
        ['watching', 'uploading', 'conflict'].includes(session.status),
    );
}
