import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { Shell, ShellWindow } from '@corvane/shell';
import { firstNames } from '../../../text/firstNames.ts';
import { inThousands } from '../../../text/inThousands.ts';

/** What is to become of objects that an upload would replace. */
type TakenChoice = 'replace' | 'skip' | 'cancel';

const labels: Record<TakenChoice, string> = { replace: 'Replace', skip: 'Skip', cancel: 'Cancel' };

interface TakenQuestion {
  taken: Pick<ReadonlyMap<string, unknown>, 'size' | 'keys'>;
  /** How many files are to be uploaded. */
  total: number;
  bucketName: string;
  s3BasePrefix: string;
}

/** Asks the user once for all files whose keys are taken. The first choice replaces them, the last one ends the upload. */
export async function askAboutTaken(
  dialogs: Pick<Shell['dialogs'], 'showMessageBox'>,
  parent: ShellWindow | null,
  { taken, total, bucketName, s3BasePrefix }: TakenQuestion,
  choices: readonly TakenChoice[] = ['replace', 'skip', 'cancel'],
): Promise<TakenChoice> {
  const place = s3BasePrefix ? `${bucketName}/${s3BasePrefix}` : bucketName;
  const names = new Set([...taken.keys()].map((key) => key.slice(s3BasePrefix.length)));
  const [first = ''] = names;
  const ofTotal =
    total === 1 ? `“${visibleName(first)}”` : `${inThousands(taken.size)} of ${inThousands(total)} files`;
  const isOne = taken.size === 1;
  const { response } = await dialogs.showMessageBox({
    parent,
    type: 'question',
    title: 'Replace Files?',
    message: `${ofTotal} ${isOne ? 'is' : 'are'} in ${place} already. Replace ${isOne ? 'it' : 'them'}?`,
    detail: total === 1 ? '' : firstNames(names),
    buttons: choices.map((choice) => labels[choice]),
    defaultId: 1,
    cancelId: choices.length - 1,
  });
  return choices[response] ?? 'cancel';
}
