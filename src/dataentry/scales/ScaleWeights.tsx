/*
 * Lists the scales from the app state, each with its reading and a button that turns it into a
 * variable. A scale's state decides the colour of its badge, whether its popup can open, and what
 * its text field says. After a scale is used, the caller is told through onUsed.
 */
import { Button, TextInput } from '@mantine/core';
import { readingOf } from '../../actions/variables/scaleReadings';
import { useScaleAsVariable as followScale } from '../../actions/variables/scales';
import { SCALE_STATE_DISCOVERED, ScaleStateToColor, ScaleStateToDescription } from '../../model/constants';
import type { ScaleRecord } from '../../model/records';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { JoinedControls } from '../../widgets/FieldRow';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './ScaleWeights.module.css';

/** The connected scales with what they weigh; nothing without one. */
export const ScaleWeights = ({ onUsed }: { onUsed: () => void }) => {
  const scales = useAppState((state) => state.scales);
  // Returns early so that the heading doesn't stand above an empty list.
  if (scales.length === 0) return null;
  return (
    <section>
      <div className="section-heading">Scale Weight</div>
      <ul className={styles.scales}>
        {scales.map((scale) => (
          <ScaleWeight key={scale.id} scale={scale} onUsed={onUsed} />
        ))}
      </ul>
    </section>
  );
};

const ScaleWeight = ({ scale, onUsed }: { scale: ScaleRecord; onUsed: () => void }) => {
  const { dispatch } = useAppStore();
  // A scale that is merely discovered has its popup disabled, and the field says it is ready
  // instead of showing a reading.
  const isReady = scale.state === SCALE_STATE_DISCOVERED;
  // This badge describes the state in words and stands in the popup; the one in the list carries
  // the scale's name in the same colour.
  const state = <StateBadge state={scale.state}>{ScaleStateToDescription(scale.state)}</StateBadge>;
  return (
    <OrvPopper
      hoverable
      disabled={isReady}
      content={
        <>
          {state}
          <h4 className={styles.format}>{scale.format} Data</h4>
          <pre className={styles.raw}>{String(scale.raw ?? '')}</pre>
        </>
      }
    >
      <li>
        <StateBadge state={scale.state}>{scale.name}</StateBadge>
        <JoinedControls>
          <TextInput
            readOnly
            aria-label={scale.name}
            value={isReady ? 'Ready to use...' : readingOf(scale)}
          />
          <Button
            variant="default"
            aria-label={`Use ${scale.name}`}
            onClick={async () => {
              // In spite of its exported name this is an action and no React hook, so it may be
              // called in a handler. onUsed follows only once the dispatch has resolved.
              await dispatch(followScale(scale));
              onUsed();
            }}
          >
            Use
          </Button>
        </JoinedControls>
      </li>
    </OrvPopper>
  );
};

/**
 * The state only picks the colour; the text comes from the caller, which lets one badge serve for
 * both name and description.
 */
const StateBadge = ({ state, children }: { state: string; children: string }) => (
  <span className={styles.state} data-color={ScaleStateToColor(state)}>
    {children}
  </span>
);
