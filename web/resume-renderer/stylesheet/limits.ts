/** Keeps a stylesheet from holding up the worker; passing one makes it count for nothing. */
export const semanticCssLimits = Object.freeze({
  maxSourceBytes: 131_072,
  maxRules: 1024,
  maxDeclarations: 8192,
  maxSelectorsPerRule: 64,
  maxSelectorCodePoints: 2048,
  maxCombinatorsPerSelector: 16,
  maxFunctionDepth: 16,
  maxVariableExpansionDepth: 32,
  maxMediaNesting: 4,
  /** Of brackets of any kind. Far deeper ones exhaust the stack, on some machines sooner. */
  maxNesting: 256,
  maxSemanticNodes: 20_000,
  maxAbsoluteLengthPt: 100_000,
})
