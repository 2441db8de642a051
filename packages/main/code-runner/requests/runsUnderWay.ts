import { codeRunnerRequests } from '@corvane/bridge/code-runner/requests.ts';
import { type BackgroundOwner, type RunningWork, SignInRuns } from '../../connections/index.ts';

interface Run {
  /** Something runs, and not only its review is open. */
  isApproved: boolean;
}

/** What a run gets: the signal that ends it, and what it calls once the user has approved it. */
export interface RunHandle {
  signal: AbortSignal;
  onApproved(): void;
}

/** All that is being reviewed or runs. */
export class RunsUnderWay extends SignInRuns<Run> implements BackgroundOwner {
  readonly name = 'code and AWS CLI runs';
  readonly requests = codeRunnerRequests;

  run<Reply>(work: (handle: RunHandle) => Promise<Reply>): Promise<Reply> {
    const run: Run = { isApproved: false };
    const onApproved = () => {
      run.isApproved = true;
    };
    return this.begin(run, (signal) => work({ signal, onApproved }));
  }

  describeWork(): RunningWork | undefined {
    if (!this.runs.some(({ isApproved }) => isApproved)) return undefined;
    const outcome = 'Code and AWS CLI commands are stopped halfway.';
    const ended = this.allEnded();
    return { phrase: 'runs of code or AWS CLI commands', rank: 7, outcome, ifLeft: outcome, ended };
  }
}
