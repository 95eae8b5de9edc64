/*
 * Makes a Vite plugin that adds the files of two MediaPipe packages to a build as assets. When the
 * bundle is generated, it walks a table of folders and file names, reads each file from
 * node_modules and emits it under assets/facekit. One script is changed on the way: the places
 * where it compiles text into functions get ready-made functions instead. These places are found
 * by their exact text, so a package with another wording stops the build.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './ensure.mjs';

const files = {
  face_mesh: [
    'face_mesh.js',
    'face_mesh.binarypb',
    'face_mesh_solution_packed_assets.data',
    'face_mesh_solution_packed_assets_loader.js',
    'face_mesh_solution_simd_wasm_bin.data',
    'face_mesh_solution_simd_wasm_bin.js',
    'face_mesh_solution_simd_wasm_bin.wasm',
  ],
  selfie_segmentation: [
    'selfie_segmentation.js',
    'selfie_segmentation.binarypb',
    'selfie_segmentation.tflite',
    'selfie_segmentation_solution_simd_wasm_bin.data',
    'selfie_segmentation_solution_simd_wasm_bin.js',
    'selfie_segmentation_solution_simd_wasm_bin.wasm',
  ],
};

/**
 * Our pages never compile texts, but one of the scripts builds its calls into the model that way. Here it gets
 * functions that do the same, made of the variables around them.
 */
const uncompiled = {
  'new Function("body","return function "+name+"() {\\n"+\'    "use strict";\'+"    return body.apply(this, arguments);\\n"+"};\\n")(body)': `
    Object.defineProperty(function () { return body.apply(this, arguments); }, 'name', { value: name })`,
  'new_(Function,args1).apply(null,args2)': `
    function () {
      if (arguments.length !== argCount - 2) throwBindingError(humanName + ' needs ' + (argCount - 2) + ' arguments');
      const stack = needsDestructorStack ? [] : null;
      const types = argTypes.slice(isClassMethodFunc ? 1 : 2);
      const given = isClassMethodFunc ? [this, ...arguments] : [...arguments];
      const wired = types.map((type, index) => type.toWireType(stack, given[index]));
      const result = cppInvokerFunc(cppTargetFunc, ...wired);
      if (stack) runDestructors(stack);
      else types.forEach((type, index) => type.destructorFunction?.(wired[index]));
      return returns ? argTypes[0].fromWireType(result) : undefined;
    }`,
  'new_(Function,params).apply(null,args)': `
    function (handle, name, destructors, place) {
      const given = types.slice(1).map((type) => {
        const value = type.readValueFromPointer(place);
        place += type.argPackAdvance;
        return value;
      });
      const result = handle[name](...given);
      types.slice(1).forEach((type, index) => type.deleteObject?.(given[index]));
      return retType.isVoid ? undefined : retType.toWireType(destructors, result);
    }`,
};

/**
 * Gives the bytes as they are for all but one script: wasm and data files would be damaged by a
 * way through text.
 */
const contentOf = (path) => {
  const content = readFileSync(path);
  if (!path.endsWith('face_mesh_solution_simd_wasm_bin.js')) return content;
  return Object.entries(uncompiled).reduce((text, [compiled, ours]) => {
    if (!text.includes(compiled)) throw new Error(`${path} is another than the one that can be built in`);
    // A function as replacement keeps any `$` in the new text literal. The trim matters too: a
    // line break after a `return` would end the statement there.
    return text.replace(compiled, () => ours.trim());
  }, content.toString());
};

/** Puts the models that find faces beside the page's scripts. They load each other by name. */
export const faceModels = () => ({
  name: 'face-models',
  apply: 'build',
  // With `fileName` the bundler adds no hash: face_mesh.js becomes
  // assets/facekit/face_mesh/face_mesh.js.
  generateBundle() {
    for (const [folder, names] of Object.entries(files))
      for (const name of names)
        this.emitFile({
          type: 'asset',
          fileName: `assets/facekit/${folder}/${name}`,
          source: contentOf(join(root, 'node_modules/@mediapipe', folder, name)),
        });
  },
});
