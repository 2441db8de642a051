/*
 * Hands each question that reaches this thread to the one word index: the path is taken off first,
 * and the rest goes unchanged to the method of the same name.
 */
import { answerQuestions } from '../../threads/answerQuestions.ts';
import { WordIndex } from './wordIndex.ts';

let index: WordIndex | undefined;
/** The thread has one index, which the first question opens. */
const useIndex = (path: string) => {
  // A different path in a later question changes nothing: the open index answers it.
  index ??= new WordIndex(path);
  return index;
};

type Input<Method extends 'add' | 'prune' | 'search' | 'getStats' | 'clear'> = {
  path: string;
} & Parameters<WordIndex[Method]>[0];

export const wordAnswers = {
  add: ({ path, ...text }: Input<'add'>) => useIndex(path).add(text),
  prune: ({ path, ...folder }: Input<'prune'>) => useIndex(path).prune(folder),
  search: ({ path, ...question }: Input<'search'>) => useIndex(path).search(question),
  getStats: ({ path, ...scope }: Input<'getStats'>) => useIndex(path).getStats(scope),
  clear: ({ path, ...scope }: Input<'clear'>) => useIndex(path).clear(scope),
};

answerQuestions(wordAnswers);
