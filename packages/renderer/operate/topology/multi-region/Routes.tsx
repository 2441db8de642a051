/*
 * Reads the routes of one access point and lets the user switch its buckets on or off for
 * requests. The switches change only a local draft; a button appears once the draft differs from
 * what was read, and the request goes out after the user has typed a word in a dialog. At least
 * one bucket must stay active, or the button that opens the dialog is disabled.
 */
import type { MultiRegionRoute } from '@corvane/bridge/bucket-settings/multiRegionAccessPoints.ts';
import { useState } from 'react';
import { SettingReading, useSettingChange } from '../../../bucket-settings/index.ts';
import { useChange, useRead } from '../../../requests/index.ts';
import { Button, Switch } from '../../../ui/index.ts';
import { TypedName } from '../TypedName.tsx';

interface Props {
  mrapArn: string;
  isReadOnly: boolean;
}

/**
 * The reading adds the ARN to this, so each access point has an entry of its own. The change names
 * only the shared part.
 */
const routesKey = ['multiRegionRoutes'];

/** Which buckets of an access point get requests, and a way to lead these elsewhere. */
export function Routes({ mrapArn, isReadOnly }: Props) {
  const reading = useRead({
    key: [...routesKey, mrapArn],
    request: () => api.getMultiRegionAccessPointRoutes({ mrapArn }),
    reason: 'The routes could not be read',
    isGlobal: true,
    staleTime: 0,
  });
  return (
    <SettingReading
      reading={reading}
      what="routes"
      permission="s3:GetMultiRegionAccessPointRoutes"
      loadingText="Loading the routes"
    >
      {({ routes }) => (
        <RouteForm key={JSON.stringify(routes)} mrapArn={mrapArn} routes={routes} isReadOnly={isReadOnly} />
      )}
    </SettingReading>
  );
}

/**
 * Holds the draft. The caller's `key` is the JSON of the routes, so when a reading brings other
 * routes React mounts a new form that starts from them, while an equal answer leaves the draft
 * alone.
 */
function RouteForm({ mrapArn, routes, isReadOnly }: Props & { routes: readonly MultiRegionRoute[] }) {
  const [wanted, setWanted] = useState(routes);
  const [isAsking, setAsking] = useState(false);
  // A route is either fully on or off here: 100 counts as active, any other percentage does not.
  const isActive = ({ trafficDialPercentage }: MultiRegionRoute) => trafficDialPercentage === 100;
  // Compares by position, which works because `wanted` starts as `routes` and a switch replaces an
  // entry in its place. Read as 100 and 0, a draft of 0 and 100 is a change; switching both back
  // makes it none again and hides the button.
  const isChanged = wanted.some((route, index) => isActive(route) !== isActive(routes[index]!));
  const update = useChange({
    // Sends the whole draft, routes that were not switched included. The spread makes a mutable
    // copy of the readonly list.
    request: () =>
      api.updateMultiRegionAccessPointRoutes({ mrapArn, confirmation: 'FAILOVER', routes: [...wanted] }),
    reason: 'AWS gave no reason',
    touches: () => [routesKey],
  });
  // The minutes in the message come from the answer, so the text can only be built after `update`
  // has resolved.
  const saving = useSettingChange(
    async () => {
      const { convergenceExpectedMinutes } = await update();
      return {
        title: 'Requests are led elsewhere',
        message: `Everywhere in about ${convergenceExpectedMinutes} minutes.`,
      };
    },
    { title: 'The routes stay as they were', permission: 's3:SubmitMultiRegionAccessPointRoutes' },
  );
  return (
    <div className="mt-1 grid gap-2">
      <ul aria-label="Routes" className="grid gap-1">
        {wanted.map((route, index) => (
          <li key={`${route.bucket} ${route.region}`} className="flex items-center gap-2">
            <Switch
              aria-label={`${route.bucket ?? route.region} gets requests`}
              checked={isActive(route)}
              disabled={isReadOnly || saving.isPending}
              onCheckedChange={(isOn) =>
                setWanted(wanted.with(index, { ...route, trafficDialPercentage: isOn ? 100 : 0 }))
              }
            />
            {route.bucket} <span className="text-muted">{route.region}</span>
          </li>
        ))}
      </ul>
      {isChanged && (
        <Button
          variant="outline"
          size="sm"
          className="justify-self-start"
          disabled={!wanted.some(isActive)}
          onClick={() => setAsking(true)}
        >
          {wanted.some(isActive) ? 'Change the routes…' : 'One bucket has to get requests'}
        </Button>
      )}
      {isAsking && (
        <TypedName
          title="Lead requests elsewhere?"
          description="All who use this address read and write in other buckets within minutes. What was not replicated yet is missing there."
          word="FAILOVER"
          confirmLabel="Change the routes"
          isPending={saving.isPending}
          onClose={() => setAsking(false)}
          onConfirm={async () => {
            // Waiting first keeps the dialog open, with its pending state, until the run has
            // ended.
            await saving.run();
            setAsking(false);
          }}
        />
      )}
    </div>
  );
}
