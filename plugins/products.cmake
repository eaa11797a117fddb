# All products: name, identifier, category, editor size, colours of a new style, the effect's header and class, and what
# the library does for the effect beyond that. Hosts find a product in their projects by its identifier, which
# therefore never changes.

set(standard midi presetSlots channelModes settingsItems)

z_add_product(ZEqualizer ZpqV "Fx|EQ" 500x480 "7A87507C 0A09E8FF EDA50BDC 1277E3A6"
    plugins/equalizer/equalizer.h ZEqualizerAudioEffectPlugin
    ${standard} multiParameters upsampling pictures=zequalizerpictures editor=ZCreateEqualizerEditor)

z_add_product(ZAnalyzer Zmvx "Fx|Tools" 700x560 "5072877C 407392FF 81B7E7DC E3B312FF"
    plugins/utilities/analyzer/analyzer.h ZAnalyzerAudioEffectPlugin
    ${standard} editor=ZCreateAnalyzerEditor)

z_add_product(ZOscillator ZlHU "Fx|Tools" 500x100 "8787507C F9A002FF E7DE81DC 2CE312FF"
    plugins/generators/oscillator/oscillator.h ZOscillatorAudioEffectPlugin
    ${standard} multiParameters modulators=ZCreateLFO upsampling randomButton copyInputsInPlace
    modulatorButtons=ZCreateModulatorButtons editor=ZCreateOscillatorEditor)

z_add_product(ZNoiseGenerator ZTny "Fx|Tools" 500x100 "8787507C F9A002FF E7DE81DC 2CE312FF"
    plugins/generators/noise_generator/noise_generator.h ZNoiseGeneratorAudioEffectPlugin
    ${standard} multiParameters modulators=ZCreateLFO copyInputsInPlace
    modulatorButtons=ZCreateModulatorButtons)

z_add_product(ZFlanger ZJgD "Fx|Modulation" 500x100 "7550875D F9A002FF B481E7DC 2CE312FF"
    plugins/modulation/flanger/flanger.h ZFlangerAudioEffectPlugin
    ${standard} multiParameters upsampling randomButton sinc editor=ZCreateShapeEditor)

z_add_product(ZCompressor ZjRI "Fx|Dynamics" 500x500 "8750517C 0A09E8FF EDA50BDC 1277E3A6"
    plugins/dynamics/compressor/compressor.h ZCompressorAudioEffectPlugin
    ${standard} multiParameters upsampling editor=ZCreateCompressorEditor)

z_add_product(ZVibrato ZUng "Fx|Modulation" 500x100 "F5FAFD7C 9E9910FF 85D8F5DC FCFBF4A6"
    plugins/modulation/vibrato/vibrato.h ZVibratoAudioEffectPlugin
    ${standard} multiParameters upsampling randomButton sinc copyInputsInPlace editor=ZCreateVibratoEditor)

z_add_product(ZFreqShifter ZGad "Fx|Modulation" 500x100 "5072877C 407392FF 81B7E7DC E3B312FF"
    plugins/modulation/frequency_shifter/frequency_shifter.h ZFrequencyShifterAudioEffectPlugin
    ${standard} multiParameters randomButton copyInputsInPlace editor=ZCreateFrequencyShifterEditor)

z_add_product(ZPhaser ZetE "Fx|Modulation" 500x100 "94FF887C E80909FF 0482FCFF F8E404FF"
    plugins/modulation/phaser/phaser.h ZPhaserAudioEffectPlugin
    ${standard} multiParameters upsampling randomButton editor=ZCreateShapeEditor)

z_add_product(ZRingModulator Zgmo "Fx|Modulation" 550x100 "506B877C 008ADDFF BDCA26DC E3C812FF"
    plugins/modulation/ring_modulator/ring_modulator.h ZRingModulatorAudioEffectPlugin
    ${standard} multiParameters upsampling randomButton editor=ZCreateRingModulatorEditor)

z_add_product(ZTremolo ZNes "Fx|Modulation" 500x100 "F7A6507C 9E9910FF FC7343DC FCFBF4A6"
    plugins/modulation/tremolo/tremolo.h ZTremoloAudioEffectPlugin
    ${standard} multiParameters randomButton editor=ZCreateShapeEditor)

z_add_product(ZAutopan ZyEd "Fx|Modulation" 500x100 "8787507C F9A002FF E7DE81DC 2CE312FF"
    plugins/modulation/autopan/autopan.h ZAutopanAudioEffectPlugin
    ${standard} multiParameters randomButton editor=ZCreateAutopanEditor)

z_add_product(ZStereoExpander ZbNZ "Fx|Stereo" 550x100 "73EBD87C 008ADDFF 32CA26DC 1272E3FF"
    plugins/dynamics/stereo_expander/stereo_expander.h ZStereoExpanderAudioEffectPlugin
    ${standard} multiParameters upsampling randomButton)

z_add_product(ZAutoPitch ZuNx "Fx|Pitch Shift" 410x100 "8787507C F9A002FF E7DE81DC 2CE312FF"
    plugins/dynamics/auto_pitch/auto_pitch.h ZAutoPitchAudioEffectPlugin
    ${standard} copyInputsInPlace editor=ZCreateAutoPitchEditor)

z_add_product(ZUtility ZGyP "Fx|Tools" 470x100 "5072877C 407392FF 81B7E7DC E3B312FF"
    plugins/utilities/utility/utility.h ZUtilityAudioEffectPlugin
    ${standard})

z_add_product(ZLimiter ZRtT "Fx|Distortion" 500x0 "AEF8B3D8 F10A0FFF E7819BF3 E33012FF"
    plugins/dynamics/limiter/limiter.h ZLimiterAudioEffectPlugin
    ${standard} upsampling randomButton clipsOutput editor=ZCreateLimiterEditor)

z_add_product(ZWaveShaper ZIiu "Fx|Distortion" 480x420 "50E6FA7C 9E9910FF F7602CDC 08F2F7A6"
    plugins/dynamics/wave_shaper/wave_shaper.h ZWaveShaperAudioEffectPlugin
    ${standard} upsampling editor=ZCreateWaveShaperEditor)

z_add_product(ZTuner ZLhW "Fx|Tools" 410x100 "5072877C 407392FF 81B7E7DC E3B312FF"
    plugins/utilities/tuner/tuner.h ZTunerAudioEffectPlugin
    editor=ZCreateTunerEditor)

z_add_product(ZNotepad ZMik "Fx|Tools" 440x300 "8787507C F9A002FF E7DE81DC 2CE312FF"
    plugins/utilities/notepad/notepad.h ZNotepadAudioEffectPlugin
    editor=ZCreateNotepadEditor)
