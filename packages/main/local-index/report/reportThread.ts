import { answerQuestions } from '../../threads/answerQuestions.ts';
import { aggregateCandidates, type CandidateQuery } from './aggregateCandidates.ts';
import { browseFolder, type FolderPage } from './browseFolder.ts';
import { closeReport, useReport } from './reportFile.ts';
import { type KeyQuestion, searchKeys } from './searchKeys.ts';
import { type RowQuestion, searchRows } from './searchRows.ts';
import { readStorageClasses } from './storageClasses.ts';

/** A question about the report in a file. */
type About<Question> = Question & { path: string };

/** What is asked about reports, each in a file of its own. */
export const reportAnswers = {
  browse: ({ path, ...page }: About<FolderPage>) => browseFolder(useReport(path), page),
  searchKeys: ({ path, ...question }: About<KeyQuestion>) => searchKeys(useReport(path), question),
  search: ({ path, ...question }: About<RowQuestion>) => searchRows(useReport(path), question),
  aggregate: ({ path, ...query }: About<CandidateQuery>) => aggregateCandidates(useReport(path), query),
  storageClasses: (path: string) => readStorageClasses(useReport(path)),
  /** Lets go of the file, which is about to be deleted. */
  close: (path: string) => closeReport(path),
};

answerQuestions(reportAnswers);
