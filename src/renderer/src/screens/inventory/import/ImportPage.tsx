// The import wizard: choose a file, match its columns, check a dry run, import.
import { Fragment } from 'react';
import { useNavigate } from 'react-router';
import { api } from '../../../lib/api';
import { toast, useAction } from '../../../state';
import { Button, Card, cx, Icon, Page } from '../../../ui';
import { PickCard } from '../PickCard';
import { MapStep } from './MapStep';
import { DoneStep, ReviewStep } from './ResultSteps';
import { type Step, useImport, type Wizard } from './use-import';

const STEP_LABELS: Record<Step['name'], string> = {
  pick: 'Choose file',
  map: 'Match columns',
  review: 'Preview',
  done: 'Done',
};

const HINTS = [
  {
    icon: 'sparkle',
    title: 'Columns are guessed',
    detail: 'Qty, Quantity, On Hand and Stock all mean the same thing.',
  },
  {
    icon: 'eye',
    title: 'Dry run first',
    detail: 'See exactly what would change before anything is written.',
  },
  {
    icon: 'refresh',
    title: 'Safe to repeat',
    detail: 'Existing lines are updated, not duplicated.',
  },
] as const;

async function saveTemplate(): Promise<void> {
  const path = await api.sys.saveText('orvane-import-template.csv', await api.import.template());
  if (!path) return;
  toast.success('Template saved.', path);
  void api.sys.showItem(path);
}

export function ImportPage() {
  const navigate = useNavigate();
  const wizard = useImport();
  const template = useAction(saveTemplate);
  const { step } = wizard;
  return (
    <Page
      eyebrow="Bulk operations"
      title="Import stock"
      subtitle="Drop in a supplier CSV or Excel file — the columns are matched for you."
      actions={
        <>
          <Button icon="download" loading={template.busy} onClick={() => template.run()}>
            Download template
          </Button>
          <Button icon="arrowLeft" onClick={() => navigate('/inventory')}>
            Back to stock
          </Button>
        </>
      }
      toolbar={<Steps current={step.name} />}
      bodyKey={step.name}
    >
      {step.name === 'pick' && <PickStep wizard={wizard} />}
      {step.name === 'map' && <MapStep wizard={wizard} file={step.file} />}
      {step.name === 'review' && (
        <ReviewStep wizard={wizard} file={step.file} result={step.result} />
      )}
      {step.name === 'done' && <DoneStep wizard={wizard} result={step.result} />}
    </Page>
  );
}

function Steps({ current }: { current: Step['name'] }) {
  const position = Object.keys(STEP_LABELS).indexOf(current);
  return Object.values(STEP_LABELS).map((label, index) => (
    <Fragment key={label}>
      {index > 0 && (
        <span
          className={cx('h-0.5 w-6 rounded-full', index <= position ? 'bg-brand' : 'bg-line')}
        />
      )}
      <span
        aria-current={index === position ? 'step' : undefined}
        className={cx(
          'flex h-9 items-center gap-2 rounded-full border px-3.5 text-sm font-semibold',
          index < position && 'border-transparent bg-brand-soft text-brand-ink',
          index === position && 'border-brand bg-brand text-on-brand',
          index > position && 'border-line bg-surface text-muted',
        )}
      >
        {index < position ? <Icon name="check" size={15} /> : <span>{index + 1}</span>}
        {label}
      </span>
    </Fragment>
  ));
}

function PickStep({ wizard: { pick } }: { wizard: Wizard }) {
  return (
    <>
      <PickCard
        primary
        icon="upload"
        title="Choose a spreadsheet"
        detail="CSV, TSV, XLS, XLSX or ODS · up to a few hundred thousand rows"
        busy={pick.busy}
        onClick={() => pick.run()}
      />
      <div className="grid grid-cols-3 gap-4 narrow:grid-cols-1">
        {HINTS.map(({ icon, title, detail }) => (
          <Card key={title} className="flex gap-3">
            <Icon name={icon} size={20} className="text-brand-ink" />
            <div>
              <h2 className="font-bold">{title}</h2>
              <p className="mt-0.5 text-muted">{detail}</p>
            </div>
          </Card>
        ))}
      </div>
    </>
  );
}
