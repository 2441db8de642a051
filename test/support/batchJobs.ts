/*
 * Keeps batch jobs in memory and answers requests for them with XML. The entry in `answers` hands
 * requests under the jobs path to `#answer`, which creates, lists, describes or changes jobs by
 * path and method. A job keeps its whole request body, and descriptions, listings and the check
 * for repeated requests all read from that.
 */
import { randomUUID } from 'node:crypto';
import { errorReply } from '../aws/awsError.ts';
import type { Answer, AwsRequest } from '../aws/index.ts';
import { escapeXml, textOf } from '../aws/xml.ts';

interface Job {
  id: string;
  region: string | undefined;
  /** What has asked for it, whole. */
  body: string;
  status: string;
  reason: string;
  createdAt: Date;
}

const path = '/v20180820/jobs';
/**
 * For each status that can be requested, the current ones that allow it. A requested status
 * without an entry is refused.
 */
const mayBecome: Record<string, RegExp> = {
  Ready: /^Suspended$/,
  Cancelled: /^(New|Preparing|Ready|Active|Suspended)$/,
};

/** The jobs of S3 Batch Operations, which moto lacks. Each Region has its own; none of them ever ends by itself. */
export class BatchJobs {
  /** The oldest first. */
  readonly jobs: Job[] = [];
  /** How many objects AWS has found in each manifest. */
  objects = 3;

  /** For a local AWS. */
  readonly answers: Answer[] = [
    {
      match: { service: 's3-control', path: new RegExp(`^${path}(/|$)`) },
      reply: (request, body) => this.#answer(request, body),
    },
  ];

  #answer(request: AwsRequest, body: string): Response {
    const { method, region, query } = request;
    // "/v20180820/jobs/abc/status" leaves "abc/status", so the id is "abc" and `isStatus` is set.
    // The bare jobs path leaves an empty id, which means creating or listing.
    const [id, isStatus] = request.path.slice(path.length + 1).split('/');
    if (!id) return method === 'POST' ? this.#create(request, body) : this.#list(request);
    // An id from another Region is answered like an unknown one.
    const job = this.jobs.find((each) => each.id === id && each.region === region);
    if (!job) return errorReply(request, { status: 404, code: 'NoSuchJob', message: 'No such job' });
    if (!isStatus)
      return new Response(`<DescribeJobResult><Job>${this.#describe(job)}</Job></DescribeJobResult>`);
    const { requestedJobStatus = '', statusUpdateReason = '' } = query;
    if (!mayBecome[requestedJobStatus]?.test(job.status)) {
      const message = `The job is ${job.status}, and cannot become ${requestedJobStatus}.`;
      return errorReply(request, { status: 400, code: 'JobStatusException', message });
    }
    // A confirmed job skips "Ready" and is active at once.
    job.status = requestedJobStatus === 'Ready' ? 'Active' : requestedJobStatus;
    job.reason = statusUpdateReason;
    return new Response(
      `<UpdateJobStatusResult><JobId>${id}</JobId><Status>${job.status}</Status></UpdateJobStatusResult>`,
    );
  }

  #create(request: AwsRequest, body: string): Response {
    const { region } = request;
    const token = textOf(body, 'ClientRequestToken');
    const known = this.jobs.find(
      (job) => job.region === region && textOf(job.body, 'ClientRequestToken') === token,
    );
    // Repeating a request with the same token and the same body yields the job that exists
    // already; the same token with another body is an error. Tokens count per Region.
    if (known && known.body !== body)
      return errorReply(request, { status: 400, code: 'IdempotencyException' });
    const job = known ?? {
      id: randomUUID(),
      region,
      body,
      status: textOf(body, 'ConfirmationRequired') === 'true' ? 'Suspended' : 'Active',
      reason: '',
      createdAt: new Date(),
    };
    if (!known) this.jobs.push(job);
    return new Response(`<CreateJobResult><JobId>${job.id}</JobId></CreateJobResult>`);
  }

  /** The newest first, as AWS does. */
  #list({ region, query: { maxResults = '1000', nextToken = '0' } }: AwsRequest): Response {
    // `filter` makes a new array, so `reverse` leaves the stored order alone.
    const jobs = this.jobs.filter((job) => job.region === region).reverse();
    // The token is an offset into the list. With five jobs and `maxResults` 2, the pages end at 2,
    // 4 and 6; the last is not below 5, so it carries no token.
    const end = Number(nextToken) + Number(maxResults);
    const members = jobs.slice(Number(nextToken), end).map((job) => {
      // A listing names the operation without its settings: `<Operation><LambdaInvoke>…` becomes
      // `<Operation>LambdaInvoke</Operation>`.
      const operation = /<Operation><(\w+)/.exec(job.body)?.[1];
      return `<member>${this.#describe(job).replace(/<Operation>.*<\/Operation>/s, `<Operation>${operation}</Operation>`)}</member>`;
    });
    const next = end < jobs.length ? `<NextToken>${end}</NextToken>` : '';
    return new Response(`<ListJobsResult><Jobs>${members.join('')}</Jobs>${next}</ListJobsResult>`);
  }

  #describe({ id, body, status, reason, createdAt }: Job): string {
    // Takes what stands between the root tags, across line breaks. It is XML already and goes out
    // unchanged, whereas the reason is plain text and needs escaping.
    const asked = /^.*?<CreateJobRequest[^>]*>(.*)<\/CreateJobRequest>/s.exec(body)?.[1] ?? '';
    return `${asked}<JobId>${id}</JobId><Status>${status}</Status><StatusUpdateReason>${escapeXml(reason)}</StatusUpdateReason><CreationTime>${createdAt.toISOString()}</CreationTime><ProgressSummary><TotalNumberOfTasks>${this.objects}</TotalNumberOfTasks><NumberOfTasksSucceeded>0</NumberOfTasksSucceeded><NumberOfTasksFailed>0</NumberOfTasksFailed></ProgressSummary>`;
  }
}
