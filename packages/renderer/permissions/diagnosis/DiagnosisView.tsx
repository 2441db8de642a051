/*
 * Lays out a permission diagnosis that the caller already has: the IAM decision with the identity,
 * the likely causes, the probes and the limitations. It keeps no state and requests nothing. A
 * finding may name a next step in `help`; this picks the label from `helpLabels` and the action
 * from the handlers that the caller passes, which `DiagnosisView` hands on to each `FindingCard`.
 */
import type {
  PermissionDiagnosis,
  PermissionFinding,
  PermissionProbe,
} from '@corvane/bridge/permissions/diagnosis.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { CircleCheck, Info, type LucideIcon, TriangleAlert } from 'lucide-react';
import { SettingCard } from '../../bucket-settings/index.ts';
import { Badge, Button, InlineNotice, StatusBadge } from '../../ui/index.ts';

/** Does a finding's next step, by its `help`. */
type Help = Record<NonNullable<PermissionFinding['help']>, () => void>;

/**
 * Has the same keys as `Help`, so another kind of help in `PermissionFinding` does not compile
 * until it has a label here and a handler from the caller.
 */
const helpLabels: Record<keyof Help, string> = {
  'request-charges': 'Accept charges…',
  'auth-doctor': 'Run Auth Doctor',
};

/** The likely causes of a denial with what helps, and what they were found by. */
export function DiagnosisView({ diagnosis, help }: { diagnosis: PermissionDiagnosis; help: Help }) {
  // Titles of findings, names of probes and the limitations themselves serve as React keys below,
  // so each must be unique within its list.
  const { effectiveDecision, identityArn, findings, probes, limitations } = diagnosis;
  return (
    <>
      <div className="flex flex-wrap gap-2">
        <StatusBadge icon={false}>IAM: {effectiveDecision}</StatusBadge>
        {identityArn && <StatusBadge icon={false}>{visibleText(identityArn)}</StatusBadge>}
      </div>
      <section aria-label="Likely permission causes">
        <h3 className={headingLook}>Likely causes</h3>
        <ul className="grid gap-2">
          {findings.map((finding) => (
            <FindingCard key={finding.title} finding={finding} help={help} />
          ))}
        </ul>
      </section>
      <section aria-label="Permission probes">
        <h3 className={headingLook}>Bucket and identity probes</h3>
        <ul className="grid grid-cols-2 gap-2">
          {probes.map((probe) => (
            <ProbeTile key={probe.name} probe={probe} />
          ))}
        </ul>
      </section>
      <InlineNotice>
        <div className="grid gap-2">
          {limitations.map((limitation) => (
            <p key={limitation}>{limitation}</p>
          ))}
        </div>
      </InlineNotice>
    </>
  );
}

const headingLook = 'mb-2 font-medium';

function FindingCard({ finding, help }: { finding: PermissionFinding; help: Help }) {
  // The first badge reads `layer` and takes its look from `severity`: 'high' is destructive, any
  // other value plain. A finding without `help` gets no button, only the text of its next step.
  const { layer, severity, title, evidence, remediation, authoritative } = finding;
  return (
    <SettingCard
      name={
        <>
          <TriangleAlert aria-hidden className="-mt-0.5 mr-2 inline-block size-4 text-warning" />
          {title}
        </>
      }
      badges={
        <>
          <Badge variant={severity === 'high' ? 'destructive' : 'outline'}>{layer}</Badge>
          {authoritative && <Badge variant="outline">AWS-confirmed</Badge>}
        </>
      }
    >
      <p className="text-muted">{visibleText(evidence)}</p>
      <p>
        <strong>Next:</strong> {visibleText(remediation)}
      </p>
      {finding.help && (
        <Button variant="outline" size="sm" className="mt-1 w-fit" onClick={help[finding.help]}>
          {helpLabels[finding.help]}
        </Button>
      )}
    </SettingCard>
  );
}

/**
 * Covers each status of a probe, so a new one does not compile without an icon and a look. A
 * denial is drawn as a warning, and a probe without a result as mere information.
 */
const probeIcons: Record<PermissionProbe['status'], [Icon: LucideIcon, look: string]> = {
  ok: [CircleCheck, 'text-success'],
  denied: [TriangleAlert, 'text-warning'],
  unavailable: [Info, 'text-muted'],
};

function ProbeTile({ probe: { name, status, detail } }: { probe: PermissionProbe }) {
  // `Icon` needs its capital, since JSX takes a lower-case tag for an HTML element. For 'denied'
  // this gives `TriangleAlert` in 'text-warning'. The icon is hidden from screen readers because
  // the badge spells out the status.
  const [Icon, look] = probeIcons[status];
  return (
    <SettingCard
      name={
        <>
          <Icon aria-hidden className={`-mt-0.5 mr-2 inline-block size-4 ${look}`} />
          {name}
        </>
      }
      badges={<Badge variant="outline">{status}</Badge>}
      className="items-start"
    >
      <p className="text-muted">{visibleText(detail)}</p>
    </SettingCard>
  );
}
