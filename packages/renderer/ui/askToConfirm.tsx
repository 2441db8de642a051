import { visibleText } from '@corvane/bridge/visibleText.ts';
import { createStore, useStore } from 'zustand';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from './AlertDialog.tsx';

interface Question {
  title: string;
  message: string;
  /** What it is about, as long as it may be. */
  details?: string;
  /** The button that answers yes. */
  confirmLabel: string;
}

interface Asked extends Question {
  answer: (yes: boolean) => void;
}

/** The first question shows until it is answered and has faded; the others wait. */
const questionStore = createStore<{ asked: Asked[]; answered: boolean }>()(() => ({
  asked: [],
  answered: false,
}));

/** Asks the user before something is lost, and waits for the answer; Cancel and Escape mean no. */
export function askToConfirm(question: Question): Promise<boolean> {
  const { promise, resolve } = Promise.withResolvers<boolean>();
  questionStore.setState(({ asked }) => ({ asked: [...asked, { ...question, answer: resolve }] }));
  return promise;
}

/** Shows the questions of `askToConfirm`. Mounted once in the window. */
export function QuestionHost() {
  const { asked, answered } = useStore(questionStore);
  const [question] = asked;
  const answer = (yes: boolean) => {
    questionStore.setState({ answered: true });
    question?.answer(yes);
  };
  const showNext = () =>
    questionStore.setState(({ asked: [, ...waiting] }) => ({ asked: waiting, answered: false }));

  return (
    <AlertDialog open={!!question && !answered} onOpenChange={(open) => !open && answer(false)}>
      <AlertDialogContent onCloseAutoFocus={showNext}>
        <AlertDialogHeader>
          <AlertDialogTitle>{question?.title}</AlertDialogTitle>
          <AlertDialogDescription className="whitespace-pre-line">{question?.message}</AlertDialogDescription>
        </AlertDialogHeader>
        {question?.details && (
          <pre className="max-h-64 select-text overflow-auto whitespace-pre-wrap break-words rounded-md border border-line bg-canvas p-3 font-mono text-code">
            {visibleText(question.details)}
          </pre>
        )}
        <AlertDialogFooter>
          <AlertDialogCancel>Cancel</AlertDialogCancel>
          <AlertDialogAction variant="destructive" onClick={() => answer(true)}>
            {question?.confirmLabel}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
