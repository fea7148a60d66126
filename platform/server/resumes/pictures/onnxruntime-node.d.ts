/** What is used of it: it is missing where it can't be installed. */
declare module 'onnxruntime-node' {
  export class Tensor {
    constructor(type: 'float32', data: Float32Array, dims: number[])
    readonly data: Float32Array
    readonly dims: readonly number[]
  }
  export interface InferenceSession {
    readonly inputNames: readonly string[]
    readonly outputNames: readonly string[]
    run(inputs: Record<string, Tensor>): Promise<Record<string, Tensor>>
  }
  export namespace InferenceSession {
    interface SessionOptions {
      enableCpuMemArena?: boolean
      intraOpNumThreads?: number
      extra?: Record<string, unknown>
    }
    function create(path: string, options?: SessionOptions): Promise<InferenceSession>
  }
}
