import { type Control, controlsUtils, FabricObject, Point, Textbox, util } from 'fabric';

// How selected objects show where they can be taken.

/** In pixels of the screen. The pointer may be a little off. */
const SIZE = 10;
const TAKEN_WITHIN = 16;
/** The handles of a smaller object stand around it, so that it can be taken itself. */
const LEAST_FRAME = 34;
const TO_ROTATION = 24;

const handle = (control: Control): Control => {
  const isRotation = control.actionName === 'rotate';
  Object.assign(control, {
    sizeX: TAKEN_WITHIN,
    sizeY: TAKEN_WITHIN,
    offsetY: isRotation ? -TO_ROTATION : 0,
  });
  if (isRotation) Object.assign(control, { cursorStyle: 'grab', withConnection: false });

  control.positionHandler = ({ x, y }, matrix) =>
    new Point(
      control.x * Math.max(x, LEAST_FRAME),
      control.y * Math.max(y, LEAST_FRAME) + control.offsetY,
    ).transform(matrix);

  control.render = (context, left, top, _style, object) => {
    context.save();
    context.translate(left, top);
    context.rotate(util.degreesToRadians(object.getTotalAngle()));
    context.strokeStyle = object.cornerColor;
    context.lineWidth = 1.5;
    context.beginPath();
    if (isRotation) {
      const gap = Math.max(0, LEAST_FRAME - object._calculateCurrentDimensions().y) / 2;
      context.moveTo(0, 0);
      context.lineTo(0, TO_ROTATION + gap);
      context.stroke();
      context.beginPath();
      context.arc(0, 0, SIZE / 2, 0, 2 * Math.PI);
    } else context.roundRect(-SIZE / 2, -SIZE / 2, SIZE, SIZE, 2);
    context.fillStyle = 'white';
    context.fill();
    context.stroke();
    context.restore();
  };
  return control;
};

const handles = (controls: Record<string, Control>) => ({
  controls: Object.fromEntries(Object.entries(controls).map(([name, control]) => [name, handle(control)])),
});

// One set for all objects: what differs between them is which handles show.
const ofObjects = handles(controlsUtils.createObjectDefaultControls());
const ofTextBoxes = handles(controlsUtils.createTextboxDefaultControls());
FabricObject.createControls = () => ofObjects;
Textbox.createControls = () => ofTextBoxes;

declare module 'fabric' {
  interface FabricObject {
    handlePlaces?: ReturnType<FabricObject['calcOCoords']>;
  }
}

// Where its handles are is asked of a selected object, not of the hundreds that move with it or lie around it.
FabricObject.prototype.setCoords = function () {
  this.aCoords = this.calcACoords();
  this.handlePlaces = undefined;
};
Object.defineProperty(FabricObject.prototype, 'oCoords', {
  get(this: FabricObject) {
    this.handlePlaces ??= this.calcOCoords();
    return this.handlePlaces;
  },
});
