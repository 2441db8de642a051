/*
 * Explains why a query failed and offers ways to go on. A RequestFailure carries a reply with the
 * service's code, message and request IDs; with any other problem these are absent and only the
 * explained text appears. The code selects the advice, while a service limitation turns the notice
 * into a warning with buttons for Athena and download.
 */
import type { SelectFailure } from '@corvane/bridge/cost/queries.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { RequestFailure } from '../../../answers/answerOf.ts';
import { explainFailure } from '../../../failures/index.ts';
import { InlineNotice, NoticeButton } from '../../../ui/index.ts';

interface Props {
  problem: unknown;
  onAskAthena: () => void;
  onDownload: () => void;
}

/** Why a query has failed, and what to do about it. */
export function SelectProblem({ problem, onAskAthena, onDownload }: Props) {
  // The cast isn't checked at run time. It relies on the problem coming from useS3Select, whose
  // request answers with a SelectFailure when it fails.
  const failure = problem instanceof RequestFailure ? (problem.reply as SelectFailure) : undefined;
  const {
    code = '',
    serviceLimitation,
    serviceError,
    serviceRequestId,
    serviceExtendedRequestId,
  } = failure ?? {};
  const advice = adviceFor(code);
  // Entries without a value produce no list item, so an unknown code or a missing request ID
  // leaves no empty line.
  const facts = {
    'Service code': code,
    'AWS response': serviceError,
    'AWS request ID': serviceRequestId,
    'AWS extended request ID': serviceExtendedRequestId,
  };
  return (
    <InlineNotice
      role="alert"
      variant={serviceLimitation ? 'warning' : 'danger'}
      title={serviceLimitation ? 'S3 Select unavailable for this request' : 'Query failed'}
    >
      <p className="whitespace-pre-wrap">{visibleText(explainFailure(problem, undefined, 's3:GetObject'))}</p>
      {advice && <p className="mt-1">{advice}</p>}
      <ul className="mt-1 text-muted text-xs">
        {Object.entries(facts).map(([name, value]) => value && <li key={name}>{`${name}: ${value}`}</li>)}
      </ul>
      {serviceLimitation && (
        <div className="flex flex-wrap gap-2">
          <NoticeButton onClick={onAskAthena}>Query with Athena</NoticeButton>
          <NoticeButton onClick={onDownload}>Download the object</NoticeButton>
        </div>
      )}
    </InlineNotice>
  );
}

/**
 * Anchored at the start only, so one prefix covers a family of codes. `InvalidDataSource` matches
 * here, whereas `InvalidDataType` falls to the pattern for content below.
 */
const aboutExpression =
  /^(Parse|Lexer|Evaluator|Illegal|Like|ValueParse|ExpressionTooLong|UnfinishedResult|Invalid(Cast|Column|DataSource|Expression|KeyPath|TableAlias)|Unsupported(Function|Sql|Syntax))/;
const aboutContent =
  /^(CSV|JSON|Parquet|Truncated|Unrecognized|OverMax|MissingHeaders|Invalid(Compression|DataType|FileHeader|JsonType|TextEncoding))/;

/** What helps against what S3 Select itself has refused. */
function adviceFor(code: string): string | undefined {
  // A code that fits neither pattern, such as `AccessDenied` or the empty default, gets no advice.
  if (aboutExpression.test(code))
    return 'Correct the expression, then run it again. The object is the table s3object, as in: SELECT s.name FROM s3object s LIMIT 10';
  if (aboutContent.test(code))
    return 'The object could not be read this way. Choose the input format and the compression that it really has.';
  return undefined;
}
