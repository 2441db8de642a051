import { useId, useState } from 'react';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '../../ui/index.ts';
import { functionPlaceOf } from '../functionPlace.ts';
import { FunctionLog } from './FunctionLog.tsx';
import { FunctionMetrics } from './FunctionMetrics.tsx';
import type { LogChoice } from './useFunctionLog.ts';

interface Props {
  /** With the alias or the version that is called, if it is called by one: the metrics are those of that. */
  functionArn: string;
}

/** Shows what a function at AWS does: its log, also as it is written, and its figures. */
export function LambdaMonitor({ functionArn }: Props) {
  const id = useId();
  const [logChoice, setLogChoice] = useState<LogChoice>({ minutes: 60, filterPattern: '', isLive: false });
  const [hours, setHours] = useState(24);
  const { name, qualifier, region } = functionPlaceOf(functionArn);
  return (
    <section aria-labelledby={id}>
      <Tabs defaultValue="logs">
        <header className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
          <div className="min-w-0">
            <h3 id={id} className="font-medium">
              Monitor
            </h3>
            <p className="wrap-anywhere select-text text-muted text-xs">
              {qualifier ? `${name}:${qualifier}` : name} in {region}
            </p>
          </div>
          <TabsList aria-labelledby={id}>
            <TabsTrigger value="logs">Logs</TabsTrigger>
            <TabsTrigger value="metrics">Metrics</TabsTrigger>
          </TabsList>
        </header>
        <TabsContent value="logs">
          <FunctionLog functionArn={functionArn} choice={logChoice} onChoose={setLogChoice} />
        </TabsContent>
        <TabsContent value="metrics">
          <FunctionMetrics functionArn={functionArn} hours={hours} onChoose={setHours} />
        </TabsContent>
      </Tabs>
    </section>
  );
}
