import { ActiveSelection, classRegistry, FabricObject } from 'fabric';
import './fabricSetup';

type ControlStyles = Parameters<ActiveSelection['_renderControls']>;

/** Several selected objects. While they are dragged, only the frame around them all follows. */
export class DesignSelection extends ActiveSelection {
  override _shouldSetNestedCoords(): boolean {
    return !this.isMoving;
  }

  override _renderControls(...[context, style, ofObjects]: ControlStyles): void {
    if (this.isMoving) FabricObject.prototype._renderControls.call(this, context, style);
    else super._renderControls(context, style, ofObjects);
  }
}
classRegistry.setClass(DesignSelection, 'ActiveSelection');
classRegistry.setClass(DesignSelection, 'activeSelection');
