# Gives a sound another melody and other lengths.
form Join
  sentence in
  sentence pitch
  sentence length
  sentence out
endform
# Two runs give the same.
random_initializeWithSeedUnsafelyButPredictably (1)
sound = Read from file: in$
# Not the manipulation at once: praat 6.4 aborts at that.
pitch = noprogress To Pitch: 0.005, 65, 350
selectObject: sound, pitch
manipulation = To Manipulation
pitchTier = Read from file: pitch$
selectObject: manipulation, pitchTier
Replace pitch tier
lengthTier = Read from file: length$
selectObject: manipulation, lengthTier
Replace duration tier
selectObject: manipulation
Get resynthesis (overlap-add)
Save as WAV file: out$
