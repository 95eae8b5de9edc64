/*
 * Shows an object's measures as the canvas draws them and turns what is typed or stepped into
 * dispatched geometry changes. Each chip takes its text from `useObjectGeometry`; typed text comes
 * back through `typedGeometry`, which gives dots or degrees, and then through `apply`. Previews
 * and commits share that path and differ in the `isPreview` flag. Entering a field stores the
 * geometry in `before`, and `takeBack` restores from it, so a focus has to come before a cancel.
 */
import { Stack } from '@mantine/core';
import { useRef } from 'react';
import { changeGeometry } from '../../actions/objects/geometry';
import { isPicture } from '../../model/objectKinds';
import type { ObjectGeometry } from '../../render/objectGeometry';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { panelOf } from '../objectForms';
import type { ObjectFormProps } from '../objectPanel';
import { AspectLockChip } from './AspectLockChip';
import { GeomChip } from './GeomChip';
import styles from './geometry.module.css';
import { fields, type GeometryField, geometryText, typedGeometry } from './geometryTexts';
import { useObjectGeometry } from './useObjectGeometry';

/** An object's place, angle and size as numbers. */
export const ObjectGeometryPanel = ({ object, config, change }: ObjectFormProps) => {
  const { dispatch } = useAppStore();
  const label = useAppState(({ labelConfig }) => labelConfig);
  const isShown = useAppState(({ ui }) => ui.showDimensions);
  const geometry = useObjectGeometry(object.id);
  const before = useRef<ObjectGeometry>(null);
  // Stands below all the hooks, since they must run in the same order even when the panel shows
  // nothing.
  if (!isShown || !geometry) return null;

  const { sizes = {} } = panelOf(object.type);
  const isImage = isPicture(object.type);
  // An unset `aspectRatioLocked` counts as locked: only an explicit false unlocks a picture, and
  // other objects are never locked.
  const isLocked = isImage && config.aspectRatioLocked !== false;
  const { isRotatable, ...current } = geometry;

  const apply = (part: GeometryField['part'], value: number | null, isPreview = false) => {
    // Text without a leading number, or a typed size of 0 or less, arrives as null and dispatches
    // nothing.
    if (value === null) return;
    // A picture has whole dots.
    const length = isImage && (part === 'width' || part === 'height') ? Math.round(value) : value;
    void dispatch(changeGeometry(object.id, { [part]: length }, { keepsProportions: isLocked, isPreview }));
  };
  /** Only what the field may have changed: a text that is only moved keeps the size that it is fitted to. */
  const takeBack = (part: GeometryField['part']) => {
    // `onFocusStart` has filled this by now, because a chip can be cancelled only after it was
    // entered; hence the `!`.
    const { x, y, angle, width, height } = before.current!;
    // After a move only x and y go back. After a turn the angle is added, and after a resize both
    // sizes, because a locked picture changes the two together.
    const changed =
      part === 'angle' ? { angle } : part === 'width' || part === 'height' ? { width, height } : {};
    void dispatch(changeGeometry(object.id, { x, y, ...changed }, { isPreview: true }));
  };
  // A size can be edited only where the panel's `sizes` say `true`. A text there makes the field
  // read-only and becomes its tooltip; with no entry it is read-only without a tooltip.
  const chip = (field: GeometryField) => {
    const { part, step, largeStep } = field;
    const isSize = part === 'width' || part === 'height';
    const read = (text: string) => typedGeometry(field, text, label);
    return (
      <GeomChip
        label={field.label}
        name={field.name}
        value={geometryText(field, current[part], label)}
        isEditable={!isSize || sizes[part] === true}
        tooltip={isSize && typeof sizes[part] === 'string' ? sizes[part] : undefined}
        onFocusStart={() => {
          // Taken once on entering, so that previews and steps, which change `current`, don't
          // shift the state to return to.
          before.current = current;
        }}
        // A picture is drawn anew at each size.
        onPreview={isSize && isImage ? undefined : (text) => apply(part, read(text), true)}
        onCommit={(text) => apply(part, read(text))}
        onCancel={() => takeBack(part)}
        onBump={(direction, isLarge) => {
          // The sign of the field's own step counts too: arrow up on y adds 1 * -1, so 40 becomes
          // 39, or 30 with a key held. A step that would bring a size to 0 or below is dropped, so
          // a width of 5 ignores a large step down.
          const next = current[part] + direction * (isLarge ? largeStep : step);
          if (!isSize || next > 0) apply(part, next);
        }}
      />
    );
  };
  return (
    <Stack gap={4}>
      <div className={styles.row}>
        {chip(fields.x)}
        {chip(fields.y)}
        {isRotatable && chip(fields.angle)}
      </div>
      <div className={styles.row}>
        {chip(fields.width)}
        {chip(fields.height)}
        {isImage && (
          <AspectLockChip isLocked={isLocked} onToggle={() => change('aspectRatioLocked', !isLocked)} />
        )}
        {!isImage && isRotatable && <span />}
      </div>
    </Stack>
  );
};
