/*
 * Lays out the variables' heading, their list, a row of buttons and the scales. The heading, the
 * examples button and the scales share one callback, which scrolls to the button row right below
 * the list.
 */
import { useRef } from 'react';
import { BatchButton } from './integration/BatchButton';
import { IntegrateButton } from './integration/IntegrateButton';
import { AllVariables } from './list/AllVariables';
import { ExamplesButton } from './newVariables/ExamplesButton';
import { VariablesHeading } from './newVariables/VariablesHeading';
import { ScaleWeights } from './scales/ScaleWeights';

/** The design's variables, and what adds to them. */
export const VariablesSection = () => {
  const end = useRef<HTMLDivElement>(null);
  // Waits for the next frame, so that an added entry can be in the list before its end is scrolled
  // to.
  const showNewest = () =>
    requestAnimationFrame(() => end.current?.scrollIntoView({ behavior: 'smooth', block: 'end' }));
  return (
    <section>
      <VariablesHeading onAdded={showNewest} />
      <AllVariables />
      <div ref={end} style={{ display: 'grid', gridAutoFlow: 'column', gap: 4, padding: '6px 0 12px' }}>
        <ExamplesButton onAdded={showNewest} />
        <IntegrateButton />
        <BatchButton />
      </div>
      <ScaleWeights onUsed={showNewest} />
    </section>
  );
};
