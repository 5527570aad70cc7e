;; Turns the published build of RNNoise into a module that the audio thread can use as it is: without
;; imports, with plain names, and for samples from -1 to 1 instead of 16-bit ones. The published
;; build names everything by single letters.
(module
  (import "rnnoise" "c" (memory $memory 256))
  (import "rnnoise" "d" (func $initialize))
  (import "rnnoise" "f" (func $rnnoise_create (param i32) (result i32)))
  (import "rnnoise" "g" (func $malloc (param i32) (result i32)))
  (import "rnnoise" "j" (func $denoise (param i32 i32 i32) (result f32)))

  (export "memory" (memory $memory))
  (export "malloc" (func $malloc))
  (export "rnnoise_create" (func $rnnoise_create))

  (start $start)
  (func $start
    (call $initialize))

  ;; What the published build asks of its page. More memory is refused: there is room for hundreds of
  ;; denoisers, and a page runs one or two.
  (func (export "a") (param $bytes i32) (result i32)
    (i32.const 0))
  (func (export "b") (param $to i32) (param $from i32) (param $bytes i32)
    (memory.copy (local.get $to) (local.get $from) (local.get $bytes)))

  ;; The denoiser can work in place: the frame is scaled on its way into the output, and the input
  ;; stays as it is.
  (func (export "rnnoise_process_frame")
    (param $state i32) (param $output i32) (param $input i32) (result f32)
    (local $voice f32)
    (call $scale (local.get $input) (local.get $output) (f32.const 32768))
    (local.set $voice
      (call $denoise (local.get $state) (local.get $output) (local.get $output)))
    (call $scale (local.get $output) (local.get $output) (f32.const 0x1p-15))
    (local.get $voice))

  ;; One frame: 480 samples of 4 bytes.
  (func $scale (param $from i32) (param $to i32) (param $factor f32)
    (local $offset i32)
    (loop $next
      (f32.store (i32.add (local.get $to) (local.get $offset))
        (f32.mul
          (f32.load (i32.add (local.get $from) (local.get $offset)))
          (local.get $factor)))
      (local.set $offset (i32.add (local.get $offset) (i32.const 4)))
      (br_if $next (i32.lt_u (local.get $offset) (i32.const 1920))))))
